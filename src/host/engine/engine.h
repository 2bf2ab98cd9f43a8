#pragma once

#include <array>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "abi/area_description.h"
#include "abi/entry_point.h"
#include "abi/event_record.h"
#include "abi/mac_layer/memory.h"
#include "abi/service_record.h"
#include "abi/services.h"
#include "abi/win32.h"
#include "core/may_run_host.h"
#include "core/value.h"
#include "host/engine/answer.h"
#include "host/engine/engine_types.h"
#include "values/strings/string_view.h"

namespace oldpack {

class ICommandOwner;
class VArrayString;
class VArrayValue;
class VDesignResFile;
class VFile;
class VFolder;
class VImageData;
class VMacResFile;
class VOwnedHandle;
class VPictureRecorder;
class VResourceFile;
class VTextMenu;
struct VExtent;
struct VRect;

/// The plug-in's view of its host: one wrapper for each of the host's services.
///
/// A wrapper turns a failure that the host reports into false, 0, an empty text or no object, or into a
/// refused VAnswer where that would pass for data; none throws or shows a message of its own. Wrappers may
/// nest when the host calls back into the plug-in. Each topic below is defined in the file that its heading
/// names.
class VEngine : public VObject {
public:
    // ---- What the host tells at start-up: engine.cpp ----

    explicit VEngine(const StartupRecord& startup);
    ~VEngine() override;

    /// The 16 bits of the host's version that comparisons use.
    [[nodiscard]] uint16_t GetHostVersion() const { return static_cast<uint16_t>(host_version_); }
    [[nodiscard]] bool HasTypedParameters() const { return has_typed_parameters_; }
    /// Whether templates and other data are kept by the host rather than in files.
    [[nodiscard]] bool HasHostStorage() const { return has_host_storage_; }
    /// The host's text for the open database, which names the files and folders kept for it.
    [[nodiscard]] const std::wstring& GetDatabaseName() const { return database_name_; }

    /// The plug-in's own resource file.
    [[nodiscard]] VMacResFile* GetResFile() const { return res_file_.get(); }
    /// The file through which the framework reads resources by type and id.
    [[nodiscard]] VResourceFile& GetResourceChain() const { return *resource_chain_; }
    [[nodiscard]] VDesignResFile* GetDesignResFile() const { return design_res_file_.get(); }

    /// The open host-form dialogs, which enter and remove themselves.
    [[nodiscard]] std::vector<VObject*>& OpenDialogs() { return open_dialogs_; }

    /// The host's spell-checking component, or null.
    [[nodiscard]] void* GetSpellChecker();
    /// Given the plug-in's reference, the paths of its resource files. False when the host lists nothing.
    bool GetHostTextList(int32_t reference, VArrayString& texts);
    void ReleaseObjectBox(void* box);

    // ---- Handles kept by the host: engine_handles.cpp ----

    [[nodiscard]] HostHandle NewHandle(int32_t size);
    [[nodiscard]] HostHandle NewHostHandle(int32_t size);
    void DisposeHandle(HostHandle handle);
    /// Answers the host's error, 0 when done.
    int16_t SetHandleSize(HostHandle handle, int32_t size);
    [[nodiscard]] int32_t GetHandleSize(HostHandle handle);
    char* LockHandle(HostHandle handle);
    void UnlockHandle(HostHandle handle);
    [[nodiscard]] uint8_t GetHandleState(HostHandle handle);
    void SetHandleState(HostHandle handle, uint8_t state);

    // ---- Host texts, text handles and text parameters: engine_texts.cpp ----

    VAnswer<HostText> NewHostText(const VStringView& text);
    VAnswer<HostText> NewHostTextFromChars(std::wstring_view characters);
    /// Answers the host's code for the text; kTextCodeUnknown from hosts too old to have one. After a refusal
    /// the old text is still there.
    VAnswer<OSType> SetHostText(HostText& host_text, const VStringView& text);
    void DisposeHostText(const HostText& host_text);
    static void HostTextToString(const HostText& host_text, VString& text);

    /// Reuses the record's handle when it has one. At most 31,999 characters are stored.
    static void StringToTextHandle(const VStringView& text, HostTextHandle& record);
    static void TextHandleToString(VString& text, const HostTextHandle& record);
    static void DisposeTextHandle(HostTextHandle& record);

    /// `parameters` is a command's list of pointers, in which entry 0 stands for the result.
    static void GetTextParameter(VString& text, void* const* parameters, int index);
    VAnswer<OSType> SetTextParameter(const VStringView& text, void* const* parameters, int index);
    /// Answers one of the two Unicode codes, or kTextCodeUnknown.
    VAnswer<OSType> SetTextResult(const VStringView& text, void* const* parameters);

    // ---- The host's language: engine_language.cpp ----

    /// Makes `text` null when the host has no such token.
    void GetHostToken(HostToken token, VString& text);
    /// Seconds; 0 for a text that the host does not read as a time.
    [[nodiscard]] int32_t TextToTime(const VStringView& text);
    void TimeToText(int32_t seconds, int32_t format, VString& text);
    [[nodiscard]] DefaultCentury GetDefaultCentury();
    /// Compares two Mac Roman texts, either of which may hold the wildcard: -1, 0 or 1.
    [[nodiscard]] int CompareTexts(std::string_view first, std::string_view second);
    [[nodiscard]] static constexpr char GetWildcardChar() { return '@'; }

    // ---- Commands, methods and expressions of the host's language: engine_expressions.cpp ----

    /// `FindCommandByName` and `FindMethodByName` answer 0 for a name that the host does not know.
    [[nodiscard]] int16_t FindCommandByName(const VStringView& name);
    [[nodiscard]] int16_t FindMethodByName(const VStringView& name);
    [[nodiscard]] std::wstring GetCommandName(int16_t number);
    [[nodiscard]] std::wstring GetMethodName(int16_t number);
    /// Runs one statement. Null when the host reports an error; a null VEmpty when it gives no value.
    [[nodiscard]] MAY_RUN_HOST std::unique_ptr<VValue> EvaluateHostExpression(const VStringView& text);
    /// The value of the expression in braces that ends an array's name; -1 when there is none. With `cut`,
    /// takes the braced part off the name.
    int32_t ExtractBracedIndex(VString& name, bool cut);
    /// True when the host accepts the name, which then takes the host's spelling.
    bool CheckVariableName(VString& name, VariableScope scope = VariableScope::kFromName);

    // ---- The host's localised texts: engine_localized_texts.cpp ----

    /// False, and no change to `text`, when the host has none for the key.
    bool GetLocalizedText(const VStringView& key, VString& text);
    bool GetPlugInStringListItem(int32_t list, int32_t item, VString& text);

    // ---- Values: engine_values_to_host.cpp, engine_values_from_host.cpp ----

    /// Stores `value` converted to the record's kind. An undefined record first takes the value's kind,
    /// unless the host has typed parameters. What is made for the record belongs to its owner. False when the
    /// host has no room for all of it.
    bool ValueToHostValue(const VValue& value, HostValue& record);
    /// Sets kind and data from a single value. False, with the record untouched, when the host has no
    /// such argument: big numbers, BLOBs and arrays.
    bool FillCallBackArgument(const VValue& value, HostValue& record);
    /// Null for a kind that has no framework value, and for an empty BLOB.
    [[nodiscard]] std::unique_ptr<VValue> NewValueFromHostValue(
        HostValue& record, HostOwnership ownership = HostOwnership::kBorrow);
    /// The value that a field service left in `answer`; uses up its text or picture.
    [[nodiscard]] std::unique_ptr<VValue> NewValueFromFieldAnswer(const WideServiceRecord& answer);
    /// Has the host release what the record holds.
    void DisposeHostValue(HostValue& record);

    [[nodiscard]] static HostKind GetHostKindOfValueKind(ValueKind kind);
    /// The framework's kind for a value or a field of the host. Pictures give kHostPictureKind.
    [[nodiscard]] static ValueKind GetValueKindOfHostKind(HostKind kind);

    // ---- Variables: engine_variables.cpp ----

    /// The record shares the variable's storage, which stays the host's. False for a local name.
    bool GetVariable(HostValue& record, const VStringView& name,
                     VariableScope scope = VariableScope::kFromName);
    bool GetVariableDirect(HostValue& record, const VStringView& name,
                           VariableScope scope = VariableScope::kFromName);
    [[nodiscard]] std::unique_ptr<VValue> GetVariableValue(const VStringView& name,
                                                           VariableScope scope = VariableScope::kFromName);
    /// False also for a value that FillCallBackArgument refuses.
    [[nodiscard]] bool SetVariable(const VValue& value, const VStringView& name,
                                   VariableScope scope = VariableScope::kFromName,
                                   bool release_old_value = true);
    /// The host takes over what the record holds.
    [[nodiscard]] bool SetVariableFromHostValue(HostValue& record, const VStringView& name,
                                                VariableScope scope, bool release_old_value);

    bool SetStringListVariable(StatusVariable variable, const VValue& value);
    bool SetStatusVariable(bool success);
    bool SetStatusTextVariable(const VStringView& text);

    /// Gives the focus to the form object that shows the variable.
    void GiveFocus(const VStringView& name, VariableScope scope = VariableScope::kFromName);
    void TouchVariableWithText(int32_t value, const VStringView& name, const VStringView& text);

    // ---- Arrays: engine_arrays.cpp, engine_array_elements.cpp ----
    // Indexes run from 0 to the size. Outside them, and for a kind that an operation does not handle,
    // getters answer zero or nothing and setters do nothing.

    [[nodiscard]] static bool IsArrayKind(const HostValue& record);
    [[nodiscard]] static bool IsNumericArrayKind(const HostValue& record);
    [[nodiscard]] static bool IsTextArrayKind(const HostValue& record);

    [[nodiscard]] static int32_t GetArraySize(const HostValue& array) { return array.array.count; }
    [[nodiscard]] static int32_t GetArrayCurrentElement(const HostValue& array) {
        return array.array.current;
    }
    static void SetArrayCurrentElement(HostValue& array, int32_t index);

    /// New elements are zero or empty. False, with the array as it was, when memory runs out.
    bool ResizeArray(HostValue& array, int32_t count);
    void DeleteArrayElements(HostValue& array, int32_t first, int32_t count);
    /// Releases the elements of an array that is the caller's own, and leaves it empty.
    void DisposeArray(HostValue& array);

    [[nodiscard]] static bool GetArrayElementBoolean(const HostValue& array, int32_t index);
    [[nodiscard]] static DateRecord GetArrayElementDate(const HostValue& array, int32_t index);
    [[nodiscard]] static int32_t GetArrayElementTime(const HostValue& array, int32_t index);
    [[nodiscard]] static double GetArrayElementReal(const HostValue& array, int32_t index);
    [[nodiscard]] static int32_t GetArrayElementLong(const HostValue& array, int32_t index);
    [[nodiscard]] static int16_t GetArrayElementInteger(const HostValue& array, int32_t index);
    static void GetArrayElementText(const HostValue& array, int32_t index, VString& text);

    /// Null for pictures and the other kinds that have no getter.
    [[nodiscard]] static std::unique_ptr<VValue> NewValueFromArrayElement(const HostValue& array,
                                                                          int32_t index);

    static void SetArrayElementBoolean(HostValue& array, int32_t index, bool value);
    static void SetArrayElementDate(HostValue& array, int32_t index, DateRecord value);
    static void SetArrayElementTime(HostValue& array, int32_t index, int32_t seconds);
    static void SetArrayElementReal(HostValue& array, int32_t index, double value);
    static void SetArrayElementLong(HostValue& array, int32_t index, int32_t value);
    static void SetArrayElementInteger(HostValue& array, int32_t index, int16_t value);
    /// False when the host refuses, and so keeps the old text.
    bool SetArrayElementText(HostValue& array, int32_t index, const VStringView& text);
    /// Whether an element would give the text back. In older kinds of arrays it has only the characters of
    /// the Mac, and may be short.
    [[nodiscard]] static bool CanArrayHoldText(const HostValue& array, const VStringView& text);

    void AppendArrayElementReal(HostValue& array, double value);
    void AppendArrayElementLong(HostValue& array, int32_t value);
    void AppendArrayElementInteger(HostValue& array, int16_t value);
    void AppendArrayElementText(HostValue& array, const VStringView& text);

    // ---- Tables and fields: engine_structure.cpp ----

    [[nodiscard]] int16_t CountTables(HostVariant variant = {});
    [[nodiscard]] int16_t CountFields(int16_t table, HostVariant variant = {});
    /// Above the count when fields have been removed.
    [[nodiscard]] int16_t GetMaxFieldNumber(int16_t table, HostVariant variant = {});
    /// 0 when there is none.
    [[nodiscard]] int16_t GetDefaultTable();
    /// Whether choosers offer the table.
    [[nodiscard]] bool IsTableListable(int16_t table, HostVariant variant = {});

    /// Nothing for a field that the host does not know.
    [[nodiscard]] std::optional<HostKind> GetFieldType(HostField field, HostVariant variant = {});
    /// Whether the field is indexed.
    [[nodiscard]] bool IsFieldIndexed(HostField field, HostVariant variant = {});
    [[nodiscard]] bool IsFieldVisible(HostField field, HostVariant variant = {});
    VAnswer<bool> IsFieldEnterable(HostField field, HostVariant variant = {});
    /// Whether a cell may write the field whatever the table's access mode.
    VAnswer<bool> IsFieldAlwaysEnterable(HostField field, HostVariant variant = {});

    // Names are empty, and numbers 0, for what the host does not know.
    [[nodiscard]] std::wstring GetTableName(int16_t table, HostVariant variant = {});
    [[nodiscard]] std::wstring GetFieldName(HostField field, HostVariant variant = {});
    /// "[Table]Field".
    [[nodiscard]] std::wstring GetFieldReference(HostField field, HostVariant variant = {});
    /// The host sees the first 80 characters of `reference`.
    [[nodiscard]] HostField FindFieldByName(const VStringView& reference, HostVariant variant = {});
    [[nodiscard]] int16_t FindTableByName(const VStringView& name, HostVariant variant = {});

    [[nodiscard]] int32_t GetFieldId(HostField field, int32_t argument, HostVariant variant = {});
    [[nodiscard]] IdentifiedField GetFieldFromId(int32_t id, HostVariant variant = {});
    [[nodiscard]] FieldLink GetFieldLink(HostField field, HostVariant variant = {});

    // The host may show its structure under numbers of its own. These are false when it reports an error.
    bool MapTableToDisplayed(int16_t& table);
    bool MapTableFromDisplayed(int16_t& table);
    bool MapFieldToDisplayed(HostField& field);
    bool MapFieldFromDisplayed(HostField& field);

    // ---- Choosing a field: engine_field_choosers.cpp ----

    /// The host's chooser at a point of the screen, over the fields of `table` or, when there is no such
    /// table, of all tables. Both numbers are 0 when the user chooses nothing.
    [[nodiscard]] HostField ChooseFieldAt(POINT where, int16_t table = 0, HostVariant variant = {});
    /// A sub-menu of fields for each table that has any to offer; null when no table has. An entry sends
    /// `command` with its field's HostField::Packed as parameter.
    [[nodiscard]] std::unique_ptr<VTextMenu> NewFieldMenu(ICommandOwner* owner, const VStringView& title,
                                                          int32_t command,
                                                          std::span<const HostKind> excluded_types = {},
                                                          HostVariant variant = {});

    // ---- Records and selections: engine_records.cpp. See also selection_request.h and sorts.h ----

    VAnswer<int32_t> CountRecordsInSelection(int16_t table);
    /// The position of the current record in the selection, from 1; 0 when there is none. A host may also
    /// refuse when there is none.
    VAnswer<int32_t> GetSelectedRecordNumber(int16_t table);
    /// Answers the host's error. The flags are the host's.
    [[nodiscard]] MAY_RUN_HOST int16_t GotoSelectedRecord(int16_t table, int32_t position,
                                                          bool first_flag = false, bool second_flag = false);
    /// Saves the table's current record. False when that is not certain.
    [[nodiscard]] MAY_RUN_HOST bool SaveRecord(int16_t table);
    /// `SortSelection` and `QuerySelection` show the host's own editor to the user.
    MAY_RUN_HOST void SortSelection(int16_t table);
    MAY_RUN_HOST void QuerySelection(int16_t table);
    /// A total of the field over the table's current selection.
    VAnswer<double> ComputeFieldValue(HostField field, FieldAggregate aggregate);

    VAnswer<bool> IsTableReadOnly(int16_t table);
    [[nodiscard]] bool GetTableState(int16_t table, TableState state);
    /// Whether the plug-in may move the table's current record now, and so refresh linked columns at once.
    VAnswer<bool> IsTableIdle(int16_t table);
    /// kTableOpenForEntry lets cells of the table be written.
    VAnswer<int32_t> GetTableAccessMode(int16_t table);

    // What these do is the host's affair.
    void CallTableService1(int16_t table);
    void CallTableFlagService3(int16_t table, bool first_flag, bool second_flag);
    void CallTableFlagService4(int16_t table, bool first_flag, bool second_flag);
    void CallTableService43(int16_t table);
    void CallTableService44(int16_t table);
    int32_t CallFieldService36(HostField field);
    uint8_t CallFieldService412(HostField field);
    void CallFieldService413(HostField field);

    // ---- The fields of current records: engine_field_values.cpp. See also record_stream.h ----

    [[nodiscard]] std::unique_ptr<VValue> GetFieldValue(HostField field, HostVariant variant = {});
    [[nodiscard]] std::unique_ptr<VValue> GetFieldValueEx(HostField field, int16_t first, int16_t second,
                                                          HostVariant variant = {});
    /// False also for a value that does not suit the field's type, such as an empty value for a text.
    [[nodiscard]] bool SetFieldValue(const VValue& value, HostField field, HostVariant variant = {});
    /// A copy of the bytes of a picture or BLOB field; nothing for other types, or when the host fails.
    [[nodiscard]] std::optional<std::vector<uint8_t>> GetFieldData(HostField field, HostVariant variant = {});
    [[nodiscard]] bool SetFieldData(std::span<const uint8_t> bytes, HostField field,
                                    HostVariant variant = {});

    // ---- Links between host data and the objects of an area: engine_links.cpp ----

    void LinkVariable(const HostLink& link, const VStringView& name,
                      VariableScope scope = VariableScope::kFromName);
    void LinkField(const HostLink& link, HostField field);
    /// Has the host report changes of the table's current selection.
    void LinkTable(const HostLink& link, int16_t table);
    void Unlink(uint32_t area, uint32_t link_id);
    /// Has the host forget a change that it has not reported yet, such as the plug-in's own move of a record.
    void ClearLinkChange(uint32_t area, uint32_t link_id);

    /// `VariableChanged` and `FieldChanged` tell the host that the plug-in has just stored a value.
    void VariableChanged(const VStringView& name, VariableScope scope = VariableScope::kFromName);
    void FieldChanged(HostField field);
    void VariableService514(int32_t number, const VStringView& name,
                            VariableScope scope = VariableScope::kFromName);
    /// Sent once values have been stored in the host's data, and before a host method is called for an area
    /// event.
    MAY_RUN_HOST void SignalChanges();

    // ---- Pasteboards: engine_pasteboards.cpp ----
    // A type is named by a text of at most 254 characters.

    /// The host's pasteboard; null when there is none.
    [[nodiscard]] HostPasteboard GetClipboardRef();
    [[nodiscard]] HostPasteboard GetDragPasteboard(void* drag);
    /// Empties the pasteboard.
    bool ClearScrap(HostPasteboard pasteboard);

    [[nodiscard]] VAnswer<bool> ScrapHasData(HostPasteboard pasteboard, const VStringView& type);
    [[nodiscard]] uint32_t GetScrapDataSize(HostPasteboard pasteboard, const VStringView& type);
    /// A copy; no handle when the pasteboard lacks the type.
    [[nodiscard]] VOwnedHandle GetScrapData(HostPasteboard pasteboard, const VStringView& type);
    bool PutScrapData(HostPasteboard pasteboard, const VStringView& type, std::span<const uint8_t> data);
    [[nodiscard]] std::unique_ptr<VImageData> GetScrapPicture(HostPasteboard pasteboard);
    /// Takes host pictures only. The picture stays the caller's.
    bool PutScrapPicture(HostPasteboard pasteboard, const VImageData& picture);
    /// Answers the number that the host gives with the list; nothing when it reports an error.
    std::optional<int32_t> GetScrapTypes(HostPasteboard pasteboard, VArrayString& types);

    [[nodiscard]] int32_t GetPasteboardValue(HostPasteboard pasteboard);
    bool SetPasteboardValue(HostPasteboard pasteboard, int32_t value);
    std::optional<void*> CallService658(uint32_t reference, void* value);
    bool CallService659(HostPasteboard pasteboard);

    // ---- Pictures: engine_pictures.cpp ----

    /// No data makes an empty picture.
    [[nodiscard]] HostPicture NewPicture(std::span<const uint8_t> data = {});
    /// A copy of a picture; null when the host refuses.
    [[nodiscard]] HostPicture DuplicatePicture(HostPicture picture);
    void DisposePicture(HostPicture picture);
    /// A new host picture from a host picture or an enhanced metafile; null for other formats and for none.
    VAnswer<HostPicture> PictureToHostPicture(const VImageData* picture);
    [[nodiscard]] HostPicture CopyPicture(HostPicture picture, int32_t option = 0);
    /// The bytes in which a picture field keeps a picture; null when the host gives none.
    [[nodiscard]] mac::OwnedHandle GetPictureFieldData(HostPicture picture);
    [[nodiscard]] bool SetPictureFieldData(HostPicture picture, std::span<const uint8_t> bytes);
    /// The picture's bytes in the host's other form.
    [[nodiscard]] mac::OwnedHandle GetPictureData(HostPicture picture);
    [[nodiscard]] mac::OwnedHandle GetPictureTypedData(HostPicture picture, VString& type);

    // ---- The pictures of commands: engine_picture_parameters.cpp ----

    /// A copy of a command's picture parameter; null when that holds no picture.
    [[nodiscard]] std::unique_ptr<VImageData> GetPictureParameter(void* const* parameters, int index);
    [[nodiscard]] mac::OwnedHandle GetPictureParameterData(void* const* parameters, int index);
    /// Gives `result` a new host picture, an empty one for no picture; null when the host fails.
    void SetPictureResult(HostPicture& result, const VImageData* picture, int32_t option = 0);
    /// -1 for no picture.
    int32_t PictureService668(const VImageData* picture, const VStringView& first, const VStringView& second);

    // ---- Pictures as PICT handles: engine_picture_handles.cpp ----
    // These take PICT pictures and enhanced metafiles; any other gives no handle.

    /// Who makes a PICT picture of a metafile.
    enum class PictRecorder { kPainter, kEmulationLayer };
    /// A metafile's handle ends in a trailer of six zero bytes.
    [[nodiscard]] static mac::OwnedHandle PictureDataToHandle(const VImageData& picture,
                                                              PictRecorder recorder = PictRecorder::kPainter);
    /// With `with_trailer`, a PICT picture's handle is six bytes longer than the size answered.
    [[nodiscard]] static PictBytes PictureValueToHandle(const VImageData& picture, bool with_trailer,
                                                        PictRecorder recorder = PictRecorder::kPainter);
    [[nodiscard]] static mac::OwnedHandle NewPictureDataHandleWithTrailer(const VImageData& picture);
    /// Ends the recording and hands over its picture; null when nothing was being recorded.
    [[nodiscard]] static mac::OwnedHandle RecordingToPictureHandle(VPictureRecorder& recorder);
    [[nodiscard]] HostPicture RecordingToHostPicture(VPictureRecorder& recorder);

    // ---- Events and the keyboard: engine_events.cpp ----

    /// The event that the host is handling, if any, to be given back before the host's call returns.
    /// StCurrentNativeEvent does both.
    [[nodiscard]] NativeEventLoan GetCurrentNativeEvent();
    [[nodiscard]] NativeEventLoan GetCurrentNativeEventFor(uint32_t number);
    void ReleaseCurrentNativeEvent(const NativeEventLoan& loan);
    /// Hands the host a message that an editor does not handle.
    void PassNativeMessage(const MSG& message, const MSG& following, bool flag, int32_t number);
    /// The number for PassNativeMessage; below 1 when the host has none.
    [[nodiscard]] int16_t GetMessageTarget();
    /// False when no event came within `wait` ticks.
    bool GetNextHostEvent(int16_t mask, EventRecord& event, int32_t wait);
    /// Whether the host is in the mode in which it keeps the keys of unavailable commands from others.
    [[nodiscard]] bool KeepsKeysOfDisabledCommands();

    [[nodiscard]] void* GetRegisteredKeyboardSettings();
    // The services for the keyboard's settings answer the host's error.
    int16_t RegisterKeyboardSettings(void* settings);
    int16_t GetKeyboardSettingsData(HostHandle& data);
    int16_t ReleaseKeyboardSettingsData(HostHandle data);
    /// The state that the keyboard manager is to take over.
    int16_t UpdateKeyboardFromHost();

    // ---- Pictures, for picture values and painters: engine_picture_drawing.cpp ----

    /// The bytes in which a picture is stored; null when the host gives none.
    [[nodiscard]] mac::OwnedHandle GetPictureStreamData(HostPicture picture);
    [[nodiscard]] bool SetPictureStreamData(HostPicture picture, std::span<const uint8_t> bytes);
    [[nodiscard]] VExtent GetPictureSize(HostPicture picture);
    /// `rect` is in device pixels; when `printing`, in pixels of the screen. The caller has set the clip.
    void DrawPicture(HostPicture picture, HDC target, const VRect& rect, int32_t mode, int16_t option,
                     bool printing);
    /// The host's rendering of a PICT picture, which the caller owns; null when it has none.
    [[nodiscard]] HENHMETAFILE NewEnhMetafileFromData(HostHandle pict);
    [[nodiscard]] HMETAFILE NewWinMetafileFromData(HostHandle pict);

    // ---- Alerts and small dialogs: engine_dialogs.cpp ----

    MAY_RUN_HOST void Alert(const VStringView& text);
    /// Whether an alert shows all of the text: it holds few characters, and only those of the Mac.
    [[nodiscard]] static bool CanAlertShow(const VStringView& text);
    /// Shows nothing when the item is empty.
    void AlertResourceString(VResourceFile& file, int16_t list, int16_t item);
    bool Confirm(const VStringView& text);
    /// False, without asking, when the item is empty.
    bool ConfirmResourceString(VResourceFile& file, int16_t list, int16_t item);
    /// Asks for a text; `value` changes only when the user accepts.
    bool Request(const VStringView& message, VString& value, const RequestOptions& options = {});
    /// Runs the host's formula editor. Answers the compiled formula, which the caller gives to DisposeHandle,
    /// or null when the user cancels.
    [[nodiscard]] MAY_RUN_HOST HostHandle EditFormula(VString& text, int16_t table);
    /// `color` changes only when the user accepts.
    bool ChooseColor(uint32_t& color, std::wstring_view prompt = {});
    /// `frame` is the view in window coordinates, `where` a point within that view.
    void ShowHelpTip(const VStringView& text, HostRect frame, std::optional<POINT> where = std::nullopt);
    MAY_RUN_HOST void OpenURL(const VStringView& text, bool is_url, bool option);

    // ---- Processes: engine_processes.cpp ----

    static constexpr int32_t kCurrentProcess = 0;

    [[nodiscard]] int32_t GetCurrentProcess();
    MAY_RUN_HOST void DelayProcess(int32_t ticks, int32_t process = kCurrentProcess);
    /// Yields `count` times; below 1, once and unconditionally.
    MAY_RUN_HOST void Yield(int32_t count = 1);
    /// Answers the number of the new process, which ends itself with FinishProcess.
    int32_t NewProcess(void (*entry)(), const VStringView& name, int32_t stack_size, bool is_local);
    void FinishProcess();
    void SuspendProcess(int32_t process);
    void WakeProcess(int32_t process = kCurrentProcess);
    void SignalProcess(int32_t process = kCurrentProcess);
    void ResumeTracking();
    void PauseTracking();

    // ---- Windows and printing: engine_windows.cpp ----

    void RegisterWindow(HWND window, int32_t process);
    [[nodiscard]] int32_t GetWindowValue(HWND window);
    [[nodiscard]] int32_t GetFrontWindowValue(bool flag);
    void SetWindowOption(HWND window, uint8_t option);
    [[nodiscard]] uint8_t GetWindowOption(HWND window);
    void ResetWindowState(HWND window);
    [[nodiscard]] uint8_t GetWindowState(HWND window);
    void SetWindowKindCode(int16_t code);
    [[nodiscard]] uint32_t GetInterfaceLook();

    [[nodiscard]] HostBar GetHostBarHeight();
    /// `operation` is 0, 1 or 2 and means something to the host only.
    void SetHostBar(int32_t operation);

    [[nodiscard]] std::wstring GetCurrentPrinterName();
    void SetCurrentPrinterName(const VStringView& name);
    [[nodiscard]] bool IsHostPrinting();
    /// Nothing while the host is not printing.
    [[nodiscard]] std::optional<HDC> GetHostPrinterDC();
    /// With `open` false, only asks whether a job could be opened.
    PrintJobAnswer OpenHostPrintJob(bool open);
    void CloseHostPrintJob();

    // ---- Cursors and redrawing: engine_display.cpp ----

    /// One of the host's standard cursors, which stays the host's.
    [[nodiscard]] HostHandle GetHostCursor(int32_t number);
    /// A standard cursor, the data of a 'CURS' resource, which the host copies, or null for the arrow.
    void SetHostCursor(HostHandle cursor);
    void ShowHostCursor(bool shown);
    /// Has the host show the current cursor again.
    void RestoreHostCursor();
    /// Has the host redraw a rectangle of its window, or the whole area; with `at_once`, before it returns.
    void RedrawArea(uint32_t area, bool at_once, std::optional<HostRect> rect);
    /// Has the host draw what is invalid of the area now.
    void UpdateArea(uint32_t area);

    // ---- Plug-in areas: engine_areas.cpp ----

    bool SetAreaOptions(uint32_t area, uint32_t options);
    [[nodiscard]] std::optional<uint32_t> GetAreaOptions(uint32_t area);
    bool SetAreaFirstList(uint32_t area, const VArrayString& list);
    bool SetAreaSecondList(uint32_t area, const VArrayString& list);
    bool GetAreaFirstList(uint32_t area, VArrayString& list);
    bool GetAreaSecondList(uint32_t area, VArrayString& list);
    [[nodiscard]] std::optional<std::array<bool, 4>> GetAreaDropFlags(uint32_t area);
    [[nodiscard]] std::optional<AreaDescription> GetDragReference(uint32_t area);
    [[nodiscard]] std::optional<HostRect> GetAreaRect(uint32_t area);
    /// `drag` is the host's reference of a drag that is under way.
    bool MayDropOnArea(uint32_t area, int64_t drag);
    /// Asks the host to show the area enlarged, or back in its form.
    bool SetAreaExpanded(uint32_t area, bool expanded);

    /// Answers the host's result of the drag.
    std::optional<uint32_t> StartAreaDrag(const DragStart& start);
    std::optional<DragAnswer> StartDragWithRect(const DragStart& start, HostRect shape);
    std::optional<DragAnswer> StartDragWithRegion(const DragStart& start, HRGN shape);

    // ---- The host's files and folders: engine_files.cpp ----

    /// Null when the host names none.
    [[nodiscard]] std::unique_ptr<VFolder> GetPreferencesFolder();
    void GetHostFilePath(VString& path);
    void GetHostFilePathAlt(VString& path);
    void GetHostFolderPath(VString& path);
    /// The folder of the host's file with its closing backslash; empty when the path names none.
    void GetHostFolder(VString& path);
    [[nodiscard]] static bool PathHasFolder(const VStringView& path);
    [[nodiscard]] std::unique_ptr<VFolder> GetFolderOfKind(int32_t kind, uint8_t argument);
    [[nodiscard]] std::unique_ptr<VFile> GetFileOfKind();
    /// The file stays the engine's until CloseHostResFile; null when the host has none.
    VMacResFile* OpenHostResFile();
    void CloseHostResFile();

    // ---- Data that the host stores for the plug-in: engine_storage.cpp ----

    /// True, with `data` unchanged, when the host reports no failure but has no data either.
    bool ReadHostData(std::vector<uint8_t>& data, const VStringView& name, OSType file_kind, OSType creator);
    bool WriteHostData(std::span<const uint8_t> data, const VStringView& name, OSType file_kind,
                       OSType creator);
    VAnswer<bool> HostDataExists(const VStringView& name);
    [[nodiscard]] std::optional<std::vector<uint8_t>> LoadPackageData(int32_t index, int16_t argument);
    bool SavePackageData(int32_t index, int16_t argument, HostHandle data, int32_t value);

    // ---- Services whose meaning is the host's: engine_single_services.cpp ----
    // Each passes its arguments to the service of that number and answers what the host leaves in the record.

    USIDAnswer QueryUSID(int64_t value);
    /// The page that the current form shows.
    int32_t GetShownFormPage();
    void CallService107();
    void CallService108();
    void CallService142(const VStringView& name);
    void CallService147();
    void CallService148();
    bool CallService149();
    void CallService152(const VStringView& name);
    void CallService181(void* value);
    void CallService183(void* value);
    int32_t CallService255(int32_t value);
    int16_t CallService400();
    int64_t CallService402(void* first, int32_t second, const VStringView& name);
    void CallService403(VString& text);
    int32_t CallService426();
    int64_t CallService432();
    int16_t CallService443(ServiceForm form, uint8_t first, uint8_t second, uint8_t third);
    void CallService444(ServiceForm form);
    void* CallService184();
    void Service663(void* first, void* second);
    void* ObjectBoxOp1(int32_t number);
    void* ObjectBoxOp2(int32_t number);
    void RequestService165(void* reference, int16_t code);
    int32_t RequestService441(uint32_t a, int64_t b, int32_t c, int64_t d);
    int32_t RequestService441Alt(uint32_t a, int64_t b, int32_t c, int64_t d, int32_t e);
    std::array<uint8_t, 36> GetService137Block();
    void GetService137Name(VString& name);
    int32_t SendDataService150(int64_t first, int16_t second, std::span<const uint8_t> data);
    void SendDataService151(int64_t first, int16_t second, std::span<const uint8_t> data, VString& answer);
    void SendDataService151Clear(int64_t first, int16_t second, std::span<const uint8_t> data,
                                 VString& answer);
    /// Answers the host's error.
    int16_t SendRecord106(Record106& record, std::span<const uint8_t> data, bool flag);
    [[nodiscard]] const Record106& LastRecord106() const { return last_record106_; }
    [[nodiscard]] static bool IsSameRecord106(const Record106& first, const Record106& second);
    [[nodiscard]] static constexpr bool AlwaysFalse() { return false; }

private:
    void Initialize();
    void OpenResourceChain();
    void OpenDesignResFile();
    bool ArrayToHostArray(const VArrayValue& value, HostValue& record);
    std::unique_ptr<VArrayValue> NewArrayFromHostArray(HostValue& record, HostOwnership ownership);
    void ReleaseArrayElements(HostValue& array, int32_t first, int32_t last);

    uint32_t plug_in_reference_;
    uint32_t host_version_ = 0;
    bool has_typed_parameters_ = false;
    bool has_host_storage_ = false;
    std::wstring database_name_;
    Record106 last_record106_ = {};

    std::unique_ptr<VResourceFile> resource_chain_;
    std::unique_ptr<VDesignResFile> design_res_file_;
    std::unique_ptr<VMacResFile> host_res_file_;
    std::unique_ptr<VMacResFile> res_file_;
    std::vector<VObject*> open_dialogs_;
};

/// Exists from start-up to shut-down.
extern VEngine* gEngine;

}  // namespace oldpack

#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "abi/forms.h"
#include "abi/mac_layer/memory.h"
#include "abi/services.h"
#include "core/object.h"
#include "graphics/geometry/rect.h"
#include "host/engine/engine_types.h"
#include "values/strings/text.h"

namespace oldpack {

class VArrayString;
class VArrayValue;
class VImageData;
class VPicture;
class VPictureRecorder;
class VResourceFile_base;

/// How a list shows the host's tables and fields. The kinds and the flags mean something to the host only.
struct VFieldListOptions {
    int16_t table = 0;               ///< 0 for all tables.
    const uint8_t* kinds = nullptr;  ///< Zero-terminated.
    bool a = false;
    bool b = false;
    bool c = false;
    bool d = false;
    bool host_numbering = false;
};

struct VFieldListSelection {
    HostField field = {};
    int32_t number = 0;
};

/// One instance of a form of the host, whose objects are read and written by name, also before it opens.
///
/// The host interprets the names. An object that its form lacks reads as the dialog has set it. While the
/// form is open the first change begins an update, which shows as a whole at `EndObjectChanges`. Elements of
/// arrays count from 1, and an array's value is its selected element.
class VHostForm : public VObject {
public:
    using Name = std::string_view;

    // ---- The form: host_form.cpp ----

    VHostForm(const VHostForm&) = delete;
    VHostForm& operator=(const VHostForm&) = delete;

    [[nodiscard]] HostForm GetForm() const { return form_; }
    /// Stays true after the form has closed again.
    [[nodiscard]] bool IsOpen() const { return state_ != State::kNotOpened; }
    void SetFormUserData(void* data);
    [[nodiscard]] void* GetFormUserData() const;
    void BeginObjectChanges();
    void EndObjectChanges();
    [[nodiscard]] int16_t GetCurrentPage() const;
    void SetCurrentPage(int16_t page);
    void SetFormNumbers(int32_t first, int32_t second);
    void ClearFormNumbers() { SetFormNumbers(0, 0); }
    /// Sends the first 20 texts.
    void SendTextList(bool first_style, std::span<const std::string_view> texts);

    // ---- Values, texts and states: form_objects.cpp ----

    void SetObjectValue(Name name, int32_t value);
    [[nodiscard]] int32_t GetObjectValue(Name name) const;
    void SetObjectReal(Name name, double value);
    [[nodiscard]] double GetObjectReal(Name name) const;
    void SetObjectDate(Name name, DateRecord date);
    [[nodiscard]] DateRecord GetObjectDate(Name name) const;
    void SetObjectLongValue(Name name, int32_t value);
    [[nodiscard]] int32_t GetObjectLongValue(Name name);
    /// Null for an object without a value.
    [[nodiscard]] std::unique_ptr<VValue> GetObjectHostValue(Name name) const;

    void SetObjectMinimum(Name name, double limit);
    void SetObjectMaximum(Name name, double limit);
    void SetObjectMinimumDate(Name name, DateRecord limit);
    void SetObjectMaximumDate(Name name, DateRecord limit);
    void ClearObjectMinimum(Name name, bool begin_update = true);
    void ClearObjectMaximum(Name name, bool begin_update = true);

    /// At most 255 characters; the long forms take any length.
    void SetObjectText(Name name, const VStringView& text);
    [[nodiscard]] VText GetObjectText(Name name) const;
    void SetObjectPString(Name name, const CountedText255& text);
    void ClearObjectText(Name name) { SetObjectPString(name, {}); }
    void SetObjectLongText(Name name, const VStringView& text);
    [[nodiscard]] VText GetObjectLongText(Name name) const;
    void ClearObjectLongText(Name name);
    /// What has been typed so far into the object with the focus; nothing when that is empty.
    [[nodiscard]] std::optional<VText> GetEditedText() const;
    void SetObjectFormat(Name name, const VStringView& format);

    void SetObjectEnabled(Name name, bool enabled);
    void SetObjectVisible(Name name, bool visible);
    /// Lets a check box take the value 2, for mixed.
    void SetObjectThreeState(Name name, bool three_state);
    void SetObjectEnterable(Name name, bool enterable);
    void SetObjectPresent(Name name, bool present);
    /// Does nothing before the form is open.
    void GotoObject(Name name);
    [[nodiscard]] VRect GetObjectRect(Name name) const;
    void SetObjectRect(Name name, const VRect& rect);

    // ---- Pictures: form_pictures.cpp ----

    /// Null unless the object holds a picture.
    [[nodiscard]] std::unique_ptr<VPicture> GetObjectPicture(Name name) const;
    /// Hands the host a PICT picture of `size` bytes.
    void SetObjectPicture(Name name, mac::OwnedHandle picture, uint32_t size);
    void ClearObjectPicture(Name name) { SetObjectPicture(name, nullptr, 0); }
    /// Clears the picture when there is no such resource.
    void SetObjectPictureFromResource(Name name, VResourceFile_base* file, int16_t id);
    // A setter that finds no picture leaves the object as it is, except for an element of an array.
    void SetObjectPictureFromValue(Name name, const VImageData& picture);
    void SetObjectPictureFromHolder(Name name, const VPicture& holder);
    bool SetObjectPictureFromClipboard(Name name);
    void SetObjectPictureFromRecording(Name name, VPictureRecorder& recorder);
    void SetElementPictureFromResource(Name name, int32_t index, VResourceFile_base* file, int16_t id);

    // ---- Arrays and field lists: form_arrays.cpp ----

    void SetArrayTexts(Name name, const VArrayString& texts);
    void SetArrayTexts(Name name, std::span<const std::wstring> texts);
    void ClearArray(Name name);
    /// Makes the array grow as far as needed.
    void SetArrayElementText(Name name, int32_t index, const VStringView& text);
    void SetArrayElementPString(Name name, int32_t index, const CountedText255& text);
    [[nodiscard]] VText GetArrayElementText(Name name, int32_t index) const;
    [[nodiscard]] CountedText255 GetArrayElementPString(Name name, int32_t index) const;
    [[nodiscard]] int32_t GetArraySize(Name name) const;
    /// Below 1 when the text is not there.
    [[nodiscard]] int32_t FindArrayElement(Name name, const VStringView& text, int32_t start = 0) const;
    void DeleteArrayElements(Name name, int16_t first, int16_t count);
    void SetArrayFromResource(Name name, OSType type, int16_t id);

    void SetArrayUnicodeTexts(Name name, const VArrayString& texts);
    void ClearUnicodeArray(Name name);
    void SetArrayElementUnicodeText(Name name, int32_t index, const VStringView& text);
    [[nodiscard]] VText GetArrayElementUnicodeText(Name name, int32_t index);

    void SetArrayLongs(Name name, const VArrayValue& numbers);
    void ClearLongArray(Name name);
    void SetArrayElementLong(Name name, int32_t index, int32_t value);
    [[nodiscard]] int32_t GetArrayElementLong(Name name, int32_t index) const;
    void SetArrayReals(Name name, const VArrayValue& numbers);
    void ClearRealArray(Name name);
    void SetArrayElementReal(Name name, int32_t index, double value);
    [[nodiscard]] double GetArrayElementReal(Name name, int32_t index) const;

    void ShowFieldList(Name name, const VFieldListOptions& options);
    void SelectFieldInList(Name name, const VFieldListSelection& selection, bool host_numbering);
    [[nodiscard]] VFieldListSelection GetFieldListSelection(Name name, bool host_numbering);
    [[nodiscard]] int32_t CountListItems(Name name);
    /// Both services follow a change of the list's selection.
    void ListService244(Name name);
    void ListService416(Name name);

    // ---- Services whose meaning is the host's: form_single_services.cpp ----

    void ObjectService224(Name name, bool variant);
    void ObjectService225(Name name, int16_t first, int64_t second, bool variant);
    void ObjectService241(Name name, void* first, int32_t second);
    void ObjectService245(Name name);
    void ObjectService247(Name name, int16_t first, void* second);
    void ObjectService329(Name name, const VStringView& text);
    void ObjectService340(Name name, bool flag, const VStringView& text);
    int32_t ObjectService398(Name name, int32_t first, int64_t second) const;
    int32_t ObjectService399(Name name, double first, int32_t second) const;
    void ObjectService406(Name name, int32_t first, int32_t second = 0);
    void ObjectService428(Name name, int32_t first, int32_t second);
    uint8_t ObjectService447(Name name) const;
    int32_t ObjectService528(Name name);
    void ObjectService529(Name name, int32_t value);
    void ObjectService587(Name name);
    void ObjectService588(Name name, int32_t index, DateRecord date);
    void ObjectService589(Name name);
    void ObjectService590(Name name, int32_t index, uint8_t value);
    uint8_t ObjectService594(Name name, int32_t index) const;
    int64_t FormService215() const;
    void FormService216(int64_t value);
    void FormService394(bool flag);
    void FormService395(bool flag);
    std::array<int32_t, 4> FormService396() const;
    VText FormService405() const;

protected:
    /// The arguments mean something to the host only. The heir disposes of the form.
    VHostForm(void* host_pointer, int32_t host_number, bool host_flag);

    /// `form` is the reference that the host answered when it opened the form.
    void MarkOpened(HostForm form);
    void ReleaseFieldLists();

    [[nodiscard]] static constexpr int64_t VariantParam(bool variant) {
        return variant ? kServiceVariant : 0;
    }

    /// `Ask`, `Change` and `AskWide` complete the record with the form and the object's name, run the service
    /// and hand back its answers. `Change` begins an update first.
    ServiceRecord Ask(Service service, Name name = {}, ServiceRecord record = {}) const;
    ServiceRecord Change(Service service, Name name, ServiceRecord record = {});
    void AskWide(Service service, Name name, WideServiceRecord& record) const;

private:
    enum class State : uint8_t { kNotOpened, kOpen, kUpdating };
    /// What the dialog has put into an object.
    struct Content {
        double number = 0;
        std::wstring text;
    };

    // Texts, with the index of an element where the service takes one.
    void ChangeText(Service service, Name name, const VStringView& text, int32_t index = 0);
    void ChangeLongText(Service service, Name name, const VStringView& text, int32_t index = 0);
    // The object's text; nothing when the host does not answer.
    [[nodiscard]] std::optional<VText> AskText(Service service, Name name, int32_t index = 0) const;
    [[nodiscard]] std::optional<VText> AskLongText(Service service, Name name, int32_t index = 0) const;
    void CompleteWide(Name name, WideServiceRecord& record) const;
    [[nodiscard]] int32_t AskNumber(Service service, Name name) const;

    void SetNumber(Service service, Name name, double number, const ServiceRecord& record);
    [[nodiscard]] Content GetGiven(Name name) const;

    HostForm form_ = 0;
    State state_ = State::kNotOpened;
    std::vector<std::string> field_lists_;
    std::map<std::string, Content, std::less<>> given_;
};

}  // namespace oldpack

/*
 * Turns the settings of a cell control into stored data and back, and builds them from a reference
 * as the host writes it. `Make` takes the reference apart into scope, name and element. `Write`
 * and `Read` have to agree on the order of the fields, except that `Write` also puts the code in
 * front, which `Read` expects to be consumed already.
 */
#include "sheet/controls/control_settings.h"

#include "host/engine/engine_callback.h"
#include "model/stored_data.h"
#include "sheet/links/sources/element_reference.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 2;
constexpr uint8_t kTitleFollows = 'T';

std::wstring ReadText(VStream& stream) {
    VText text;
    text.LoadFromStream(stream);
    return text.ToWide();
}

/// The part of the name that counts for the host.
std::wstring MethodName(const VStringView& name) {
    return VEngineCallback(name).GetMethodName();
}

}  // namespace

tsControlSettings tsControlSettings::Make(tsControlKind kind, const VStringView& reference,
                                          const VStringView& method, const VStringView& title) {
    tsControlSettings settings;
    settings.kind = kind;
    // The element is cut off first, so that the scope is worked out from the prefixed name alone.
    const std::wstring prefixed = SplitElementReference(reference.View(), settings.element);
    const ScopedName variable = ParseVariableScope(prefixed, VariableScope::kFromName);
    settings.scope = variable.scope;
    settings.name = variable.name;
    settings.method = MethodName(method);
    settings.title = title.View();
    return settings;
}

tsControlSettings tsControlSettings::Read(VStream& stream) {
    tsControlSettings settings;
    settings.kind = static_cast<tsControlKind>(stream.GetLong());
    // The cast accepts any number, so the range is tested here: 0, which is `kNone`, and 6 are
    // both refused.
    CheckData(settings.kind >= tsControlKind::kPushButton && settings.kind <= tsControlKind::kComboBox);
    ReadVersion(stream, kVersion);
    settings.scope = static_cast<VariableScope>(stream.GetWord());
    CheckData(settings.scope >= VariableScope::kLocal && settings.scope <= VariableScope::kInterprocess);
    // The limit is applied after the split, so it counts the name with no element in it.
    settings.name = SplitElementReference(ReadText(stream), settings.element).substr(0, kLongestText);
    settings.method = MethodName(ReadText(stream));
    stream.GetLong();  // The command's number, which can only be `kCommand`.
    if (stream.GetByte() == kTitleFollows) settings.title = ReadText(stream);
    // The stream is tested after the last field, before any settings are handed out.
    CheckStream(stream);
    return settings;
}

void tsControlSettings::Write(VStream& stream) const {
    stream.PutLong(kCode);
    stream.PutLong(static_cast<int32_t>(kind));
    stream.PutWord(kVersion);
    stream.PutWord(static_cast<int16_t>(scope));
    VText(element == kWholeVariable ? name : JoinElementReference(name, element)).SaveToStream(stream);
    VText(method).SaveToStream(stream);
    stream.PutLong(kCommand);
    // This byte tells `Read` whether a title comes next; an empty title is stored as the byte 0
    // alone.
    stream.PutByte(title.empty() ? 0 : kTitleFollows);
    if (!title.empty()) VText(title).SaveToStream(stream);
}

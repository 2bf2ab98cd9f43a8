#include "host/engine/engine_object.h"

#include "files/resources/mac_res_file.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

namespace oldpack {
namespace {

constexpr OSType kTag = FourCC("5OBJ");
/// Records with this tag keep one format in a single code.
constexpr OSType kOlderTag = FourCC("4OBJ");
constexpr int32_t kFirstDateCode = 100;
constexpr int32_t kFirstTimeCode = 200;
constexpr int32_t kCodesOfAKind = 99;

constexpr int16_t kDateFormatNames = 73;
constexpr int16_t kTimeFormatNames = 148;

using NumberText = VStr<80>;

bool IsTag(OSType tag) {
    return tag == kTag || tag == kOlderTag;
}

int32_t FormatOfCode(int32_t code, int32_t first_code) {
    return code >= first_code && code < first_code + kCodesOfAKind ? code - first_code : 0;
}

std::wstring FormatName(int16_t list, int32_t format) {
    return format == 0 ? std::wstring() : gEngine->GetResFile()->GetString(list, format);
}

void CallWithExpression(Service service, const mac::OwnedHandle& expression) {
    if (!expression) return;
    ServiceRecord record = {.handle = expression.get()};
    CallHost(service, record);
}

/// A format has the word for true and, after a semicolon, the word for false.
std::wstring_view BooleanWord(bool flag, std::wstring_view format) {
    const size_t separator = format.find(L';');
    if (flag) return format.substr(0, separator);
    return separator == std::wstring_view::npos ? std::wstring_view() : format.substr(separator + 1);
}

template <typename Text, typename Write>
std::unique_ptr<VValue> NewText(Write write) {
    auto text = std::make_unique<Text>();
    write(*text);
    return text;
}

}  // namespace

VEngineObject::VEngineObject(const VStringView& expression) {
    const VAnswer<HostText> source = gEngine->NewHostText(expression);
    if (source.IsRefused()) return;
    WideServiceRecord record = {.host_text = *source};
    CallHost(Service::kCompileExpression, record);
    gEngine->DisposeHostText(*source);
    expression_.reset(ParamAddress<char*>(record.main.param1));
    UpdateText();
}

VEngineObject::VEngineObject(HostField field, FieldNumbering numbering) : field_(field) {
    if (numbering == FieldNumbering::kDisplayed) gEngine->MapFieldFromDisplayed(field_);
    UpdateText();
}

VEngineObject::VEngineObject(mac::OwnedHandle compiled_expression, bool is_swapped)
    : expression_(std::move(compiled_expression)) {
    if (is_swapped) CallWithExpression(Service::kSwapExpression, expression_);
    UpdateText();
}

VEngineObject::VEngineObject(std::span<const uint8_t> stored) {
    VPtrStream stream(stored);
    if (!stored.empty() && stream.OpenReading() == kNoError) VEngineObject::LoadFromStream(stream);
}

VEngineObject::VEngineObject(VStream& stream) {
    VEngineObject::LoadFromStream(stream);
}

void VEngineObject::Reset() {
    field_ = {};
    text_.clear();
    expression_.reset();
    format_.Clear();
    time_format_ = 0;
    date_format_ = 0;
}

VError VEngineObject::LoadFromStream(VStream& stream, OSType) {
    Reset();
    OSType tag = stream.GetUnsignedLong();
    const bool is_swapped = IsTag(ByteSwapped(tag));
    if (is_swapped) {
        tag = ByteSwapped(tag);
        stream.SetByteOrders(stream.NeedsSwap() ? ByteOrder::kNative : ByteOrder::kBigEndian,
                             ByteOrder::kNative);
    }
    if (!IsTag(tag)) return stream.GetError();

    field_.table = stream.GetWord();
    field_.field = stream.GetWord();
    ReadFormatNumbers(stream, tag);
    stream.GetObject(format_);
    ReadExpression(stream);
    if (is_swapped) CallWithExpression(Service::kSwapExpression, expression_);
    UpdateText();
    return stream.GetError();
}

void VEngineObject::ReadFormatNumbers(VStream& stream, OSType tag) {
    if (tag == kOlderTag) {
        const int32_t code = stream.GetWord();
        date_format_ = FormatOfCode(code, kFirstDateCode);
        time_format_ = FormatOfCode(code, kFirstTimeCode);
    } else {
        date_format_ = static_cast<int8_t>(stream.GetByte());
        time_format_ = static_cast<int8_t>(stream.GetByte());
    }
}

void VEngineObject::ReadExpression(VStream& stream) {
    const uint32_t size = stream.GetUnsignedLong();
    if (size == 0 || !stream.Require(size)) return;
    mac::OwnedHandle expression(mac::NewHandle(size));
    if (!expression) {
        stream.Fail(kErrorNoMemory);
    } else if (stream.GetBlock(mac::HandleLock(expression.get()).Data(), size) == kNoError) {
        expression_ = std::move(expression);
    }
}

VError VEngineObject::SaveToStream(VStream& stream, OSType) const {
    stream.PutLong(kTag);
    stream.PutWord(field_.table);
    stream.PutWord(field_.field);
    stream.PutByte(static_cast<uint8_t>(date_format_));
    stream.PutByte(static_cast<uint8_t>(time_format_));
    stream.PutObject(format_);

    const mac::HandleLock expression(expression_.get());
    stream.PutLong(static_cast<int32_t>(expression.Size()));
    if (expression.Size() > 0) stream.PutBlock(expression.Bytes());
    return stream.GetError();
}

VOwnedHandle VEngineObject::SaveToNewHandle() const {
    VOwnedHandle bytes;
    VHandleStream stream(bytes);
    if (stream.OpenWriting() != kNoError) return {};
    SaveToStream(stream);
    if (stream.CloseWriting() != kNoError) return {};
    return bytes;
}

std::unique_ptr<VValue> VEngineObject::GetValue() const {
    std::unique_ptr<VValue> value = field_.IsSet() ? gEngine->GetFieldValue(field_) : Evaluate();
    return value ? Formatted(std::move(value)) : nullptr;
}

std::unique_ptr<VValue> VEngineObject::Evaluate() const {
    if (!expression_) return nullptr;
    HostValue result;
    WideServiceRecord record = {.main = {.handle = expression_.get(), .param1 = AddressParam(&result)}};
    if (!CallHost(Service::kEvaluateExpression, record)) return nullptr;

    std::unique_ptr<VValue> value = gEngine->NewValueFromHostValue(result);
    WideServiceRecord release = {.pointer = &result};
    CallHost(Service::kReleaseHostValue, release);
    return value;
}

std::unique_ptr<VValue> VEngineObject::Formatted(std::unique_ptr<VValue> value) const {
    const bool has_format = !format_.View().empty();
    switch (value->GetKind()) {
        case ValueKind::kBoolean:
            if (has_format) return std::make_unique<VText>(BooleanWord(value->GetBoolean(), format_));
            return NewText<VText>([&](VString& text) { text.FromBoolean(value->GetBoolean()); });
        case ValueKind::kWord:
        case ValueKind::kLong:
        case ValueKind::kBigLong:
        case ValueKind::kReal:
            if (!has_format) return value;
            return NewText<NumberText>([&](VString& text) {
                if (value->GetKind() == ValueKind::kReal) {
                    text.FromReal(value->GetReal(), NumberFormat::kFixed);
                } else {
                    text.FromValue(*value);
                }
                text.ApplyNumberFormat(format_);
            });
        case ValueKind::kHour:
            return NewText<VText>(
                [&](VString& text) { text.AppendHour(*value, static_cast<int16_t>(time_format_)); });
        case ValueKind::kDate:
            return NewText<VText>(
                [&](VString& text) { text.AppendDate(*value, static_cast<int16_t>(date_format_)); });
        case ValueKind::kString:
            if (has_format) static_cast<VString&>(*value).ApplyTextFormat(format_);
            return value;
        default: return value;
    }
}

void VEngineObject::Execute() const {
    CallWithExpression(Service::kExecuteExpression, expression_);
}

mac::OwnedHandle VEngineObject::CopyExpression() const {
    return mac::OwnedHandle(expression_ ? mac::CopyHandle(expression_.get()) : nullptr);
}

void VEngineObject::SetField(HostField field) {
    field_ = field;
    expression_.reset();
    UpdateText();
}

void VEngineObject::SetExpression(mac::OwnedHandle compiled_expression) {
    field_ = {};
    expression_ = std::move(compiled_expression);
    UpdateText();
}

void VEngineObject::UpdateText() {
    text_.clear();
    if (field_.IsSet()) {
        HostField displayed = field_;
        if (gEngine->MapFieldToDisplayed(displayed))
            text_ = gEngine->GetFieldReference(displayed, HostVariant::kAlternate);
    } else if (expression_) {
        WideServiceRecord record = {.main = {.param1 = AddressParam(expression_.get())}};
        VText text;
        if (TakeHostText(Service::kGetExpressionText, record, text)) text_ = text.View();
    }
}

std::wstring VEngineObject::GetDateFormatName() const {
    return FormatName(kDateFormatNames, date_format_);
}

std::wstring VEngineObject::GetTimeFormatName() const {
    return FormatName(kTimeFormatNames, time_format_);
}

}  // namespace oldpack

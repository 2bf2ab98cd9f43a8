/*
 * Stamps a document's properties with the time and carries them to and from a stream. Reading and
 * writing share the field order of InStreamOrder, behind a version word.
 */
#include "sheet/content/doc_info.h"

#include <array>
#include <type_traits>

#include "values/streams/stream.h"

namespace {

constexpr int16_t kStreamVersion = 1;

// Called with const fields, as from WriteToStream, it yields pointers to const. The order is the
// stored layout, so changing it makes existing streams unreadable under the same version.
template <typename Fields>
auto InStreamOrder(Fields& fields) {
    using Value = std::conditional_t<std::is_const_v<Fields>, const VValue, VValue>;
    return std::to_array<Value*>({&fields.title, &fields.subject, &fields.author, &fields.company,
                                  &fields.note, &fields.creation_date, &fields.creation_time,
                                  &fields.modification_date, &fields.modification_time});
}

}  // namespace

void tsDocInfo::Reset() {
    fields_ = Fields();
    Touch();
    // Copied, not asked of the clock again, so that both moments are exactly equal.
    fields_.creation_date = fields_.modification_date;
    fields_.creation_time = fields_.modification_time;
}

void tsDocInfo::Touch() {
    fields_.modification_date.SetToday();
    fields_.modification_time.SetNow();
}

VError tsDocInfo::ReadFromStream(VStream& stream) {
    if (stream.GetWord() != kStreamVersion) return stream.GetError();
    // Filled apart from fields_, so that a failure halfway leaves the old values whole.
    Fields read;
    for (VValue* field : InStreamOrder(read)) {
        if (const VError error = field->LoadFromStream(stream); IsLoadFailure(error)) return error;
    }
    fields_ = read;
    return kNoError;
}

VError tsDocInfo::WriteToStream(VStream& stream) const {
    stream.PutWord(kStreamVersion);
    for (const VValue* field : InStreamOrder(fields_)) field->SaveToStream(stream);
    return stream.GetError();
}

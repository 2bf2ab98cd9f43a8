/*
 * Builds the columns that link a sheet to arrays or records, and throws on the first bad request,
 * so the caller never gets a partial list. An array's column is made first, because it resolves
 * its own name; kind and size are checked on the result. A record source becomes a method's column
 * or a field's column, depending on its table. Both builders number columns upwards, but return
 * them in opposite orders.
 */
#include "sheet/links/column_checks.h"

#include <algorithm>

#include "host/engine/engine.h"
#include "model/language_error.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/links/sources/call_back_column.h"
#include "sheet/links/sources/field_column.h"
#include "sheet/links/sources/host_fields.h"

namespace {

bool CanShowArray(HostKind kind) {
    // Relies on the array kinds standing together in `ValueKind`, from booleans to pictures.
    const ValueKind values = VEngine::GetValueKindOfHostKind(kind);
    return values >= ValueKind::kBooleanArray && values <= ValueKind::kPictureArray;
}

std::shared_ptr<tsLinkedColumn> MakeCallBackColumn(int32_t column, const tsRecordSource& source) {
    // With table 0, the field number carries the type of the method's values instead.
    const int16_t type = source.field.field;
    if (!tsLinkedCallBackColumn::CanDeliver(type)) throw tsLanguageError(kErrorBadCallbackType);
    if (!source.method) throw tsLanguageError(kErrorNotATextArray);
    return std::make_shared<tsLinkedCallBackColumn>(column, static_cast<HostKind>(type), *source.method);
}

void CheckField(HostField field) {
    const std::optional<HostKind> type = gEngine->GetFieldType(field);
    if (!type) throw tsLanguageError(kErrorNoSuchField);
    if (!IsPlainFieldType(*type) && type != HostKind::kPictureField && type != HostKind::kString) {
        throw tsLanguageError(kErrorBadFieldType);
    }
}

/// Without a field, the host decides what the column shows.
std::shared_ptr<tsLinkedColumn> MakeFieldColumn(int16_t table, int32_t column, HostField field) {
    if (field.field != 0) CheckField(field);
    return std::make_shared<tsLinkedFieldColumn>(table, column, field);
}

}  // namespace

tsLinkedColumns MakeArrayColumns(tsTessera& sheet, int32_t first_column, std::span<const VText> names,
                                 std::optional<int32_t> size) {
    tsLinkedColumns columns;
    for (int32_t number = first_column; const VText& name : names) {
        auto column = std::make_shared<tsLinkedArrayColumn>(number++, name);
        const std::optional<HostValue> array = column->Resolve(sheet);
        if (!array) throw tsLanguageError(kErrorNoSuchVariable);
        if (!CanShowArray(array->kind)) throw tsLanguageError(kErrorBadArrayKind);
        // Without a given size, the first array sets it: sizes 5, 5 and 4 fail at the third.
        if (!size) size = VEngine::GetArraySize(*array);
        if (VEngine::GetArraySize(*array) != size) throw tsLanguageError(kErrorArraySizesDiffer);
        columns.push_back(std::move(column));
    }
    // Three names from column 3 are made as 3, 4, 5 and returned as 5, 4, 3.
    std::reverse(columns.begin(), columns.end());
    return columns;
}

tsLinkedColumns MakeRecordColumns(int16_t table, int32_t first_column,
                                  std::span<const tsRecordSource> sources) {
    tsLinkedColumns columns;
    for (int32_t number = first_column; const tsRecordSource& source : sources) {
        columns.push_back(source.field.table == 0 ? MakeCallBackColumn(number, source)
                                                  : MakeFieldColumn(table, number, source.field));
        ++number;
    }
    // Not reversed: three sources from column 3 are returned as 3, 4, 5.
    return columns;
}

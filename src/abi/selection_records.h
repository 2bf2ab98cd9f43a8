#pragma once

// The records with which the plug-in fetches and sorts many records at once. Each is a head followed by
// its items.

#include <cstddef>
#include <cstdint>

#include "abi/counted_text.h"
#include "abi/database.h"
#include "abi/host_value.h"

#pragma pack(push, 2)

/// What Service::kSelectionToArrays finds in `handle`, followed by a HostField for each wanted array.
struct SelectionRequestHead {
    int32_t first_position;  ///< In the selection, from 1.
    int32_t record_count;
    int16_t table;
    int16_t field_count;
};
static_assert(sizeof(SelectionRequestHead) == 12);

/// The handle that Service::kSelectionToArrays answers holds an int16_t count and then these.
struct SelectionArray {
    uint16_t kind;
    int32_t count;
    HostHandle elements;
};
static_assert(sizeof(SelectionArray) == 14);

/// Stands in place of the service record of Service::kSortSelection and Service::kSortArrays.
struct SortHead {
    int16_t table;
    uint8_t reserved1[6];
    uint8_t has_related_keys;
    uint8_t reserved2[415];
    int16_t item_count;
};
static_assert(sizeof(SortHead) == 426 && offsetof(SortHead, has_related_keys) == 8);

struct SortItem {
    uint8_t reserved1[2];
    int16_t field_or_scope;  ///< kSortPositionsScope in the item that asks for the positions.
    int16_t table_or_row;    ///< The row of an array of arrays, or -1.
    uint8_t order;
    uint8_t reserved2;
    union {
        uint8_t bytes[42];
        CountedText<40> array_name;
        HostHandle positions;  ///< Receives int32_t elements 0 to n.
    };
};
static_assert(sizeof(SortItem) == 50 && offsetof(SortItem, order) == 6 && offsetof(SortItem, bytes) == 8);

#pragma pack(pop)

constexpr int16_t kSortPositionsScope = -1;

// The orders of a SortItem. The two services read the same codes in opposite ways.
constexpr uint8_t kSortKeyAscending = 3;
constexpr uint8_t kSortKeyDescending = 5;
constexpr uint8_t kSortArrayAscending = 5;
constexpr uint8_t kSortArrayDescending = 3;
constexpr uint8_t kSortArrayCarried = 0;

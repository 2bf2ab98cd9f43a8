#pragma once

#include <cstdint>

namespace oldpack {

/// Below `cursor::kFirstResource` one of the host's standard cursors, else a 'CURS' resource.
using CursorID = int32_t;

namespace cursor {

inline constexpr CursorID kInitial = -2;    ///< Stands for `kWatch`.
inline constexpr CursorID kUnchanged = -1;  ///< Shows nothing new, but the next request applies.
inline constexpr CursorID kDefault = 0;
inline constexpr CursorID kText = 1;
inline constexpr CursorID kCross = 2;
inline constexpr CursorID kPlus = 3;
inline constexpr CursorID kWatch = 4;
inline constexpr CursorID kFirstResource = 5;
inline constexpr CursorID kDragAndDrop = 601;
inline constexpr CursorID kMove = 9001;
inline constexpr CursorID kHand = 9002;
inline constexpr CursorID kSizeHorizontally = 9003;
inline constexpr CursorID kSizeVertically = 9004;
inline constexpr CursorID kSizeFalling = 9005;  ///< Along the diagonal from the top left corner.
inline constexpr CursorID kSizeRising = 9006;   ///< Along the other diagonal.
inline constexpr CursorID kSizeColumn = 9008;
inline constexpr CursorID kSizeRow = 9009;
inline constexpr CursorID kSplitColumns = 9010;
inline constexpr CursorID kSplitRows = 9011;
inline constexpr CursorID kCell = 12256;

}  // namespace cursor

}  // namespace oldpack

#pragma once

/// Marks an entry of MacLayer.dll: a C function, imported by the ordinal that it has in
/// standins/maclayer/maclayer.def.
#ifdef MACLAYER_EXPORTS
#define MACLAYER_API extern "C"
#else
#define MACLAYER_API extern "C" __declspec(dllimport)
#endif

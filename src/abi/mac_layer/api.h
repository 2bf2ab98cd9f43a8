#pragma once

/// Marks what MacLayer.dll exports.
#ifdef MACLAYER_EXPORTS
#define MACLAYER_API __declspec(dllexport)
#else
#define MACLAYER_API __declspec(dllimport)
#endif

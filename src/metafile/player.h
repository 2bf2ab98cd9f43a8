// Playing metafiles from outside. GDI spends time and memory on a figure's whole size, however little of it
// shows, and a few bytes can ask for any size.
#pragma once

#include "abi/win32.h"

namespace metafile {

/// Plays a metafile into `place`, without the figures, texts and bitmaps that are many times the device's
/// size.
void Play(HDC dc, HENHMETAFILE metafile, const RECT& place);

}  // namespace metafile

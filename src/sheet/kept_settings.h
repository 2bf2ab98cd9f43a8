#pragma once

class tsTessera;

/// Gives back their defaults to the settings that a new document takes over from the one before: what is
/// shown, and how pages are printed. `ResetToNewDocument` follows.
void ResetKeptSettings(tsTessera& sheet);

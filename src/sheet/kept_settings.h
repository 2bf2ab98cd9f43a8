#pragma once

class tsTessera;

/// Gives back their defaults to the settings that a new document takes over from the one before: what is
/// shown, how pages are printed and how the sheet calculates. `ResetToNewDocument` follows.
void ResetKeptSettings(tsTessera& sheet);

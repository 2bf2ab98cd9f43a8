#pragma once

class tsTessera;

/// Lets the user choose the paper, its orientation and the margins. False when cancelled.
bool RunPageSetup(tsTessera& sheet);

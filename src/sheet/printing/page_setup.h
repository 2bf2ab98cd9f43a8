#pragma once

class tsTessera;

/// Lets the user choose the paper, its orientation and the margins.
void RunPageSetup(tsTessera& sheet);

#pragma once

class tsTessera;

/// Replaces every formula, every bound cell and the linked range by constants, as one undo step.
void ConvertToValues(tsTessera& sheet);

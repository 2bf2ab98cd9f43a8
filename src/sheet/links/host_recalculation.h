#pragma once

class tsTessera;

/// For a change of which names the sheet may use: recalculates what formulas have read of the host, by
/// themselves or through cells.
void RecalcReadersOfHost(tsTessera& sheet);

/// The last step of reading a document, whose formulas keep the results that were saved with them. Those over
/// cells that the document does not hold are recalculated: the host, or another area, has other data now.
void RecalcOpenedDocument(tsTessera& sheet);

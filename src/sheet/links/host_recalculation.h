#pragma once

class tsTessera;

/// For other data in the host, or other names that the sheet may use: recalculates what formulas have read of
/// the host, by themselves or through cells, and fetches the floating pictures.
void RecalcReadersOfHost(tsTessera& sheet);

/// The last step of reading a document, whose formulas keep the results that were saved with them. Those over
/// what the document does not hold are recalculated: the host has other data now and, in a form, another
/// area.
void RecalcOpenedDocument(tsTessera& sheet);

#pragma once

// Texts in the language of the user interface may be handled byte by byte, for instance in capitals. So it is until the start tells.
int applIsSingleByteLanguage();
void applSetSingleByteLanguage(bool isSo);

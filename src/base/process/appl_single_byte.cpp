#include "base/process/appl_single_byte.h"

namespace {
bool isSingleByte = true;
}

int applIsSingleByteLanguage() { return isSingleByte; }
void applSetSingleByteLanguage(bool isSo) { isSingleByte = isSo; }

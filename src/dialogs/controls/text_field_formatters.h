#pragma once

// Formatters of fields and cells whose stored value is a text. An answer has at most 255 bytes, and stays valid until the next one of the
// same class.

#include "base/kit/kit_formatter.h"
#include "base/tools/dstring.h"

enum diaValueKind_e { diaValueYesNo = -3, diaValueInteger, diaValueText };  // yes/no is stored as "albl_Yes" or "albl_No"

class diaTextFieldFormatter_c : public kitFormatter_c {
public:
    diaTextFieldFormatter_c(const char* text, int kind) : kitFormatter_c(nullptr, nullptr, text, nullptr), kind(kind) {}  // or a quantity
    const void* Format(int callbackType) override;  // null for an empty text, and for one that can't be read

protected:
    const void* AcceptValue() override;
    const void* ParseValue() override;
    const void* FormatValue() override;

private:
    int kind;
};

// The names in the variable table of the component editor: without blanks, and each only once.
class untVariableTableVariableNameFormatter_c : public kitFormatter_c {
public:
    using kitFormatter_c::kitFormatter_c;

protected:
    const void* AcceptValue() override;
    const void* ParseValue() override;
    const void* FormatValue() override;
};

// What it asks the table's dialog with "CHECK_PARAMETER_NAME". With "GET_CATEGORY" goes the address of an int.
struct diaParameterNameCheck_t {
    DString_c name;
    bool found = false;  // another row has it
};

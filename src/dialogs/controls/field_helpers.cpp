/*
 * Typed access to the fields of the current dialog, on top of the kit's calls that take untyped
 * pointers. Texts are limited to the same length in both directions.
 */
#include "dialogs/controls/field_helpers.h"

#include <algorithm>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "fundora/misc.h"

namespace {

constexpr size_t longestText = 1024;

// The kit takes the value by its address, so the bool is first widened to an int32_t.
bool setAttribute(const DString_c& field, diaFieldAttribute_e attribute, int32_t on) { return diaSetFieldAttribute(field, attribute, &on); }

}  // namespace

bool diaFieldGetValue(const DString_c& field, void* value) { return diaGetFieldValue(field, value); }

bool diaFieldGetString(const DString_c& field, std::string& text) {
    // The buffer fits the field even when it is longer than the limit, plus a closing zero: a size
    // of 80 gives 1025 bytes, 5000 gives 5001. The text is cut only afterwards, and stays
    // unchanged when reading fails.
    std::vector<char> buffer(std::max<size_t>(dad_getfieldsize(field), longestText) + 1);
    if (!diaGetFieldValue(field, buffer.data())) return false;
    text = tools::CutUtf8(buffer.data(), longestText);
    return true;
}

std::string diaFieldText(const char* field) {
    std::string text;
    diaFieldGetString(field, text);
    return text;
}

bool diaFieldGetValues() { return diaGetFieldValues(); }

// The value must point to the type that the field holds, as nothing here checks it.
bool diaFieldSetValue(const DString_c& field, const void* value) { return diaSetFieldValue(field, value); }
bool diaFieldSetInt(const DString_c& field, int value) { return diaSetFieldValue(field, &value); }
bool diaFieldSetDouble(const DString_c& field, double value) { return diaSetFieldValue(field, &value); }
bool diaFieldSetString(const DString_c& field, const DString_c& text) {
    return diaSetFieldValue(field, tools::CutUtf8(text, longestText).c_str());
}
bool diaFieldSetValues() { return diaSetFieldValues(); }

bool diaFieldSetAttribute0(const DString_c& field, bool sensitive) { return setAttribute(field, diaFieldSensitive, sensitive); }
bool diaFieldSetAttribute1(const DString_c& field, bool visible) { return setAttribute(field, diaFieldVisible, visible); }
bool diaFieldSetAttribute2(const DString_c& field, bool editable) { return setAttribute(field, diaFieldEditable, editable); }

bool diaFieldSetLabelText(const DString_c& field, const DString_c& text) { return kit_dad_labeltext(field, text) == FNK_ERROR_OK; }

bool diaGetObjectName(DString_c& name, int kitObject) {
    std::string found;
    const bool exists = dao_getobjectname(kitObject, &found) == FNK_ERROR_OK;
    // The name is overwritten even when the call fails, so only the result tells whether it
    // counts.
    name = found;
    return exists;
}

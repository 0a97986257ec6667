/*
 * Answers questions about the current class of an object dialog and switches which dialog or class
 * is current. The current dialog is one shared pointer behind od_current_object_dialog(), so a
 * selection made here holds for later calls that read it.
 */
#include "dialogs/object/dialog_classes.h"

#include <utility>

#include "dialogs/object/attribute_values.h"
#include "dialogs/object/class_symbol.h"
#include "dialogs/object/engine/records.h"

namespace {

// T follows from the member that is asked for, so T() gives 0 or an empty list when there is no
// current class.
template <class T>
T propertyOf(od_class_s** dialog, T od_object_s::*property) {
    const od_object_s* object = od_get_current_object_ptr(dialog);
    return object ? object->*property : T();
}

}  // namespace

int od_select_object_dialog(const std::string& name) {
    od_class_s* const found = od_find_object_dialog(name);
    od_class_s*& current = *od_current_object_dialog();
    if (found) current = found;
    // Runs for the old dialog too when the name isn't found, so a dialog that has classes is left
    // with a current one.
    if (current && !current->current && !current->objects.empty()) current->current = current->objects.front().get();
    return found != nullptr;
}

int od_select_current_class(int number, od_class_s**) { return od_select_object(number); }

// *dialog may be null, but dialog itself may not.
std::string od_get_current_class_name(od_class_s** dialog) { return *dialog ? (*dialog)->name : ""; }
std::string od_get_class_extension(od_class_s**) { return od_get_attribute_file_extension(); }
std::string od_current_kit_dialog(int subDialog) { return od_sub_dialog_kit_name(subDialog, od_get_current_object_index()); }

int od_get_current_class_number(od_class_s** dialog) { return propertyOf(dialog, &od_object_s::number); }
int od_get_class_flags(od_class_s** dialog) { return propertyOf(dialog, &od_object_s::flags); }
int od_get_class_repeat_count(od_class_s** dialog) { return propertyOf(dialog, &od_object_s::repeatCount); }
int od_get_class_point_count(od_class_s** dialog) { return propertyOf(dialog, &od_object_s::pointCount); }
std::vector<std::pair<int, int>> od_get_class_input_list(od_class_s** dialog) { return propertyOf(dialog, &od_object_s::inputSteps); }

int od_set_class_repeat_count(int count, od_class_s** dialog) {
    od_object_s* object = od_get_current_object_ptr(dialog);
    if (!object) return 0;
    object->repeatCount = count;
    return 1;
}

std::optional<od_class_symbol_t> od_find_macro_symbol(int number) {
    // The lookup takes no dialog, so "macro" has to be the current one while it runs. The old
    // dialog is put back before the result is tested, so both ways out restore it.
    od_class_s* const before = std::exchange(*od_current_object_dialog(), od_find_object_dialog("macro"));
    const od_object_s* macro = od_object_by_number(number);
    *od_current_object_dialog() = before;
    if (!macro) return {};
    return od_class_symbol_t{macro->symbolNumber, macro->widthFactor, macro->heightFactor, macro->rotation, macro->slant};
}

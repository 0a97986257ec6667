#pragma once

// Values between the two layers of the current dialog object and the model, whose side is a function of the caller. Most callers do with
// the short forms in object_values.h and attribute_values.h. Answers are 0 without a dialog object, or without attributes to read.

#include <functional>
#include <span>
#include <string>

#include "base/kit/touched_fields.h"
#include "dialogs/object/attribute_values.h"
#include "dialogs/object/engine/records.h"

// extra: in the dialog layer the parameter of the field's callback; with a double that is written from there, the code of its unit.
using od_value_getter_t = std::function<void(const std::string& name, od_kind_e, od_value_s&, const std::string& extra)>;
using od_value_setter_t = std::function<void(const std::string& name, od_kind_e, const od_value_s&, const std::string& extra)>;

int od_db_attr_to_applied_attr(int subDialog, const od_value_getter_t&, bool onlyEnabled);
int od_db_attr_to_dial_attr(int subDialog, const od_value_getter_t&, bool onlyEnabled);
int od_applied_attr_to_db_attr(int subDialog, const od_value_setter_t&, bool onlyEnabled);
int od_dial_attr_to_db_attr(int subDialog, const od_value_setter_t&, bool onlyEnabled);  // 0: its material is refused, and left out

// The dialog layer of the current dialog object has the values of this one; 0: from elsewhere. Several selected objects get what the user
// changes from then on, as with other dialogs (base/kit/touched_fields.h). readAgain is called with the current dialog object as it is now.
void od_note_shown_object(int id, diaReadAgain_t readAgain = {});
void od_note_ticks();  // of the current dialog object, which aren't the user's
void od_note_touched(const od_attribute_s&);

// While it lives, od_dial_attr_to_db_attr leaves out of the enabled ones what others than the shown object are not to get. For no objects
// it leaves out nothing.
class od_without_untouched_c {
public:
    explicit od_without_untouched_c(std::span<const int> objects);
    ~od_without_untouched_c();
    od_without_untouched_c(const od_without_untouched_c&) = delete;
    explicit operator bool() const;

private:
    const std::optional<diaTouched_t> before;
};

int od_set_dial_or_applied_attr(const od_value_s& source, const std::string& name, int layer, int subDialog, bool enable);  // 1 found
int od_set_dial_toggle_by_name(const std::string& name, int toggle);
int od_shared_toggle(const std::string& name, const std::string& toggleName);  // as it was applied

int od_take_dialog_values(const std::string& kitDialog);  // Apply, of its dialog object, which is current then. 0: refused
int od_start_dialog_plugin(const std::string& plugin);    // when it is the current one, and a component. Else 1

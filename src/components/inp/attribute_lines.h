#pragma once

// The lines "attribute" and "parameter", each of which makes a field in the current dialog object. Readers begin behind the bracket.

#include <string>
#include <string_view>
#include <vector>

struct InpLines_s {  // of one object body or tab page
    int level = 0;   // of objects.inp, 1 to 5; 0 in a component file
    bool isInTabPage = false;
    int placed = 0;      // attributes and labelled parameters so far: the row of the next one that names no place
    int unlabelled = 0;  // the same for the other parameters
};

bool inp_read_attribute(InpLines_s&, bool isUnique);  // with its block of values
bool inp_read_parameter_line(InpLines_s&, int tab);

bool inp_get_value_type(std::string_view word, int& valueType, int& unitKind);  // labels and plain options leave the unit kind
const char* inp_get_value_type_name(int valueType);                             // null when it has no word

// How long a text the current attribute takes. The usual length, 19, gives way to a rule by dialog, name and unit kind.
void inp_set_attribute_toggle_mode(const std::string& dialog, const std::string& attribute, int unitKind, int length);

// The attributes of model objects that the objects.inp files have defined since the start
const std::vector<std::string>& inp_user_attribute_names();
const std::vector<std::string>& inp_user_attribute_labels();

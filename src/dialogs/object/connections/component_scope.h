#pragma once

// What the dialogs of connections and of other components share.

#include <functional>
#include <initializer_list>
#include <string>

#include "corpa/records/component.h"
#include "dialogs/object/engine/layers.h"
#include "dialogs/object/engine/records.h"

// At the end of the scope the same object dialog is current, and "joint" and "macro" mean the same components as before.
class jointCurrentScope_c {
public:
    jointCurrentScope_c();
    ~jointCurrentScope_c();
    jointCurrentScope_c(const jointCurrentScope_c&) = delete;
    jointCurrentScope_c& operator=(const jointCurrentScope_c&) = delete;

private:
    od_object_s* before[3];
};

bool jointSelectDialogObject(const std::string& objectDialog, int number);  // false leaves "joint" or "macro" with the one it had
std::string jointDialogOfName(const std::string& component);                // plug-ins may have one of another name
void jointTellInStatusBar(const char* labelKey);

// --- The current dialog object

std::vector<int> jointSubDialogs(int subDialog);         // the main one stands for all three
std::vector<int> jointEnabledSubDialogs(int subDialog);  // and for those whose check boxes it has ticked
bool jointDialogModifiesOtherTypes();
// By that choice the current dialog, that of a custom component, takes another one which has the same input: true, and it becomes one of
// the dialog's.
bool jointTakeCustomType(db_component_fields_s&, int type);

// Of several components those of another type may have been selected by chance: the user says whether they become of the dialog's type,
// too, or stay as they are and leave the list. False: nothing is to be modified.
bool jointAskAboutOtherTypes(Ids_t& components, const std::function<bool(int id)>& wouldChangeType);

// Values of the component into the dialog layer; enabled as for a dialog that was just opened, and shown where it is open.
void jointShowValues(int component, int subDialog, const od_value_getter_t&);

// The enabled values into a record and the working list, which is loaded for it. False: the user was told what is refused.
bool jointTakeEnabledValues(int component, const db_component_fields_s&, int subDialog, const od_value_setter_t&);

// Stores the record and the working list. The component runs when the change is closed, once, also when nothing differs.
bool jointStoreComponent(db_object_s& record);

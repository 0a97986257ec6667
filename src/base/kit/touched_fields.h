#pragma once

// A property dialog shows the values of one object. When that one is selected with others, Modify is about what the user has changed in the
// dialog: where the others differ from the one shown, they keep their own. Ticks that he sets himself decide instead, and so do all ticked
// fields when he has changed nothing or has loaded saved properties.

#include <map>
#include <span>
#include <string>
#include <vector>

using diaTicks_t = std::map<std::string, int>;  // of the check boxes that tell what Modify gives, by their names

void diaNoteShownObject(int id);  // the fields of the current dialog are filled from it; 0: from elsewhere
void diaNoteShownObject(const std::string& dialog, int id, const diaTicks_t&);
void diaNoteTouchedField(const std::string& dialog, const std::string& toggle);  // by the user

class diaOnlyChecks_c {  // while it lives, the callbacks of the fields are called to check them, not because the user has touched them
public:
    diaOnlyChecks_c();
    ~diaOnlyChecks_c();
    diaOnlyChecks_c(const diaOnlyChecks_c&) = delete;
};

// The ticked ones that others than the shown object are not to get
diaTicks_t diaUntouchedTicks(const std::string& dialog, const diaTicks_t& now, std::span<const int> objects);

// While it lives, these are off in the current dialog.
class diaWithoutUntouched_c {
public:
    explicit diaWithoutUntouched_c(std::span<const int> objects);  // that Modify is for
    ~diaWithoutUntouched_c();
    diaWithoutUntouched_c(const diaWithoutUntouched_c&) = delete;
    explicit operator bool() const { return !off.empty(); }

private:
    const std::string dialog;
    const diaTicks_t off;
};
void diaTellOfUntouched();

// The check boxes without a label in a displayed dialog or a definition, within an object of it. One with a label is a value.
std::vector<std::string> diaCheckBoxesBesideFields(const char* dialog, const char* object);

#pragma once

// A property dialog shows the values of one object. When that one is selected with others, Modify is about what the user has changed in the
// dialog: where the others differ from the one shown, they keep their own. Ticks that he sets himself decide instead, and so do all ticked
// fields when he has changed nothing or has loaded saved properties.
// While the dialog stays open, it follows its object: what has become of that by undo, by the grid or by another dialog is shown, and only
// what the user has typed and not given yet stays. What others got from it is shown, too, as the next ones may get the same; the object
// itself gets of that only what the user gives it.

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

using diaTicks_t = std::map<std::string, int>;                      // of the check boxes that tell what Modify gives, by their names
using diaTouched_t = std::map<std::string, std::set<std::string>>;  // by them the changed fields, as some share one; "": all of these
using diaReadAgain_t = std::function<void()>;

// The fields of the current dialog are filled from it; 0: from elsewhere. readAgain fills them once more, if the object is still there:
// after each change of the model.
void diaNoteShownObject(int id, diaReadAgain_t readAgain = {});
void diaNoteShownObject(const std::string& dialog, int id, const diaTicks_t&, diaReadAgain_t readAgain = {});
void diaNoteTicks(const std::string& dialog, const diaTicks_t&);  // that the program has set since
void diaNoteTouchedField(const std::string& dialog, const std::string& toggle, const std::string& field = "");  // by the user

class diaNotByUser_c {  // while it lives, fields are filled or checked, and nothing that happens to them is a wish of the user
public:
    diaNotByUser_c();
    ~diaNotByUser_c();
    diaNotByUser_c(const diaNotByUser_c&) = delete;
};

class diaModifyRuns_c {  // while it lives, the dialog stays as it is: the user may still cancel the change, and go on with what he has
                         // typed
public:
    explicit diaModifyRuns_c(std::string dialog);
    ~diaModifyRuns_c();
    diaModifyRuns_c(const diaModifyRuns_c&) = delete;

private:
    const std::string before;
};

// What the objects get, if that isn't all that is ticked
std::optional<diaTouched_t> diaOnlyTouched(const std::string& dialog, const diaTicks_t& now, std::span<const int> objects);
bool diaIsTouched(const diaTouched_t&, const std::string& toggle, const std::string& field);

// While it lives, the ticks of all others are off in the current dialog.
class diaWithoutUntouched_c {
public:
    explicit diaWithoutUntouched_c(std::span<const int> objects);  // that Modify is for
    ~diaWithoutUntouched_c();
    diaWithoutUntouched_c(const diaWithoutUntouched_c&) = delete;
    explicit operator bool() const { return !off.empty(); }

private:
    const std::string dialog;
    const diaModifyRuns_c runs;
    const std::optional<diaTouched_t> given;
    diaTicks_t off;
};
void diaTellOfUntouched();

// While Modify runs: each object keeps its own value of the field, though it is ticked, as the user has only changed another one with the
// same tick.
bool diaIsKept(const std::string& dialog, const std::string& field);

// The check boxes without a label in a displayed dialog or a definition, within an object of it. One with a label is a value.
std::vector<std::string> diaCheckBoxesBesideFields(const char* dialog, const char* object);

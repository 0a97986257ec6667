#pragma once

#include <string>
#include <vector>

#include "geometry/vector_math.h"
#include "screen.h"
#include "session.h"

// A user without a plan, who mostly does what makes sense and sometimes what makes none.
class User_c {
public:
    User_c(Session_c& session, Dice_c& dice) : session(session), dice(dice) {}

    void DoSomething();  // a command with its picks, a visit to a dialog, a change of the selection …
    void Tidy();         // no command runs, no dialog is open

private:
    std::string Action();
    void RunAction(const std::string& action);
    void FeedCommand();
    void Disturb();
    void Interrupt();
    void RunByScript();
    void RunByScript(const fenestra::Object_s& action);
    void DoJob();
    void WorkOnDrawing();
    void Select();
    void Toggle();
    void UsePopup();
    void PressKey();

    void Click(int button);
    void Drag();
    void KeyIn();
    Vector_c Point();
    Vector_c Target(const std::string& types);
    std::vector<int> Objects(const std::string& types, int most);
    void AddPicks(const fenestra::Object_s& state, const std::string& parameter, Session_c::Words_t& picks);

    void VisitDialog(const std::string& dialog);
    void UseField(const std::string& dialog, fenestra::Object_s& field);
    void UseRows(const std::string& dialog, fenestra::Object_s& field);
    void UseTree(const std::string& dialog, fenestra::Object_s& field);
    std::string Value(fenestra::Object_s& field);
    bool LeadsOutside(fenestra::Object_s& dialog) const;

    Session_c& session;
    Dice_c& dice;
    std::vector<std::string> fruitful;  // actions that have changed a model or opened a dialog: they come more often
    Vector_c lastPoint;
};

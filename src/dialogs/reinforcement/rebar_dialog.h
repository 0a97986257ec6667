#pragma once

// What the dialogs of bars, groups, meshes and strands have in common. They show the record of their layout (rebar_attributes.h). Apply
// keeps its values for new reinforcement, Modify gives those with ticked check boxes to the selected objects of the dialog's kind, in one
// step to undo, and Get takes the values of the first one that fits. Grade and size must be in the catalog of bars.

#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "corpa/objects/co_rebar.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/reinforcement/rebar_attributes.h"

enum diaRebarMessage_e { RebarTypeIsFixed = 1, RebarNotFound, RebarSpacingsWrong, RebarOverhangSmall, RebarFormsKept };
constexpr double diaLeastMeshOverhang = 50;  // smaller ones are told, and left

class diaRebarCommon_ci : public diaCommonDialog_ci {
public:
    using diaCommonDialog_ci::diaCommonDialog_ci;

    bool OnCommand(const DString_c& command) override;
    bool OnCommandValue(const DString_c& command, const DString_c& value) override;
    bool Apply() override;
    bool CanModify() override;
    bool GetFromObject(const int* id) override;
    bool SetAllEnables(const int* state) override;

protected:
    enum End_e { Start, End };
    struct Hook_s {  // its members in the record
        int& shape;
        double &angle, &radius, &length;
    };

    virtual bool IsOfKind(const coRebar_c&) const = 0;  // Modify means it
    virtual bool Read(const coRebar_c&) = 0;            // into the record; false: it is of another layout
    virtual bool Write(coRebar_c&) const = 0;           // from the record; false: refused, and told where that says more
    virtual void Keep() const = 0;                      // the record becomes what was applied last
    virtual bool IsRebarInDatabase() const = 0;
    virtual bool GivesOtherBars(const coRebar_c&) const = 0;         // Modify would change its grade or size
    virtual bool WouldBeInDatabase(const coRebar_c&) const = 0;      // once it has what Modify gives it
    virtual bool AreValuesFine(bool /*all*/) const { return true; }  // others, or only the ticked ones; tells what is wrong
    virtual bool HasUserAttributesOn() const = 0;
    virtual void SetEnables(int value) = 0;  // of the record
    virtual void FollowValues() {}           // greys what the values leave without a meaning
    virtual std::optional<Hook_s> HookOf(End_e) { return {}; }
    virtual bool GetStandardHook(int, double (&)[3]) const { return false; }
    virtual size_t MostPlaneOffsets() const { return 1; }

    void Open(void* record, const char* titleKey, const char* extension);  // at the end of a constructor
    void ShowRecord();                                                     // in the fields, with all that follows from it
    void ShowHook(End_e, bool isChosen = false);                           // standard values; isChosen: the user has just changed the shape
    bool LimitFromPlaneOffsets();
    bool Tick(const std::string& checkBox) const;  // as the user's choice; true. Some dialogs don't have it
    bool SelectSizeGradeAndRadius();
    static bool ShowMessage(diaRebarMessage_e);
    void RestartCreation(const char* command, const char* type) const;  // when it runs: what it asks for has changed
    void CloseCompanions() const;

    std::vector<da_field_t> m_Kept;  // while Modify runs: of which each object keeps its own value, though it is ticked

private:
    bool SetAndEnable(const char* field, const char* checkBox, const DString_c& text);
    void TakeBendingRadius();
    void RememberBar();

    diaBar_t barBefore;  // for which the bending radius was given
};

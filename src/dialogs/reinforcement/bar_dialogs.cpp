// The dialogs of single bars and of bar groups: one description and one record, and each its own applied values.

#include <algorithm>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/reinforcement/rebar_attributes.h"
#include "dialogs/reinforcement/rebar_dialog.h"
#include "dialogs/reinforcement/rebar_values.h"

namespace {

// Common part of the four dialogs. The fields work on shown, while applied refers to the values
// last applied for this kind of bar; the constructor copies applied into shown and Keep copies it
// back. Derived classes supply the kind, the title and the file extension.
class Bars_c : public diaRebarCommon_ci {
public:
    Bars_c(const DString_c& name, const DString_c& definition, int kind, dia_rebar_attr_t& applied)
        : diaRebarCommon_ci(name, definition), kind(kind), applied(applied), shown(diaGetRebarDialogRecord(name)) {
        // Both members are references, so this copies the values into the dialog's record and does
        // not rebind it.
        shown = applied;
    }

protected:
    bool IsOfKind(const coRebar_c& rebar) const override { return rebar.GetKind() == kind; }
    // Wider than IsOfKind on purpose of the four kinds listed: a dialog can take its values from a
    // bar of another kind, though it counts only its own kind as its own.
    bool Read(const coRebar_c& rebar) override {
        const int from = rebar.GetKind();
        return (from == REBAR_SINGLE || from == REBAR_GROUP || from == REBAR_CURVE || from == REBAR_CIRCLE) && diaReadRebar(rebar, shown);
    }
    bool Write(coRebar_c& rebar) const override { return diaWriteRebar(ValuesFor(rebar), rebar, m_OthersKeepTheirs); }
    // Builds the values for one bar on copies, so shown stays the same for the next bar. The copy
    // own starts as shown, so whatever diaReadRebar leaves untouched equals the dialog's value and
    // does no harm when put back.
    dia_rebar_attr_t ValuesFor(const coRebar_c& rebar) const {
        dia_rebar_attr_t values = shown, own = shown;
        diaReadRebar(rebar, own);
        diaPutOwnValues(m_Kept, &values, &own);
        return values;
    }
    // Can be const because applied is a reference: constness of the dialog does not reach the
    // record behind it.
    void Keep() const override { applied = shown; }
    bool IsRebarInDatabase() const override { return diaIsRebarInCatalog(shown.grade, shown.size); }
    // Only ticked fields count. With both boxes off the answer is false, whatever the dialog
    // shows.
    bool GivesOtherBars(const coRebar_c& rebar) const override {
        return (shown.grade_enable && rebar.GetGrade() != shown.grade) || (shown.size_enable && rebar.GetSize() != shown.size);
    }
    // Looks up the pair the bar would end up with. If only the size is ticked, that is the
    // dialog's size with the bar's own grade, whereas IsRebarInDatabase takes both from the
    // dialog.
    bool WouldBeInDatabase(const coRebar_c& rebar) const override {
        return diaIsRebarInCatalog(shown.grade_enable ? shown.grade : rebar.GetGrade(), shown.size_enable ? shown.size : rebar.GetSize());
    }
    bool HasUserAttributesOn() const override { return shown.more_enable; }
    void SetEnables(int value) override { diaSetRebarEnables(shown, value); }
    std::optional<Hook_s> HookOf(End_e end) override {
        if (end == Start) return Hook_s{shown.start_hook_type, shown.start_hook_angle, shown.start_hook_radius, shown.start_hook_length};
        return Hook_s{shown.end_hook_type, shown.end_hook_angle, shown.end_hook_radius, shown.end_hook_length};
    }
    bool GetStandardHook(int shape, double (&values)[3]) const override {
        return diaGetStandardHook(shown.grade, shown.size, shown.bending_radius, shape, values);
    }

    const int kind;
    dia_rebar_attr_t &applied, &shown;
};

class diaRebarSingle_ci : public Bars_c {
public:
    diaRebarSingle_ci(const DString_c& name, const DString_c& definition)
        : Bars_c(name, definition, REBAR_SINGLE, diaGetSingleRebarAttributes()) {
        // Opened here and not in the constructor of Bars_c, since virtual calls made there would
        // not yet reach FollowValues below.
        Open(&shown, "albl_Reinforcing_bar_properties", ".rbr");
        LimitFromPlaneOffsets();
    }

private:
    void FollowValues() override { diaFieldSetAttribute0("GroupTab", false); }
};

struct Form_s {
    const char* label;
    int sections;  // shapes to pick; 0: as many as are typed
};
// The place in this table is the number held in rebar_group_type and listed in offered, so 0 is
// normal and 5 is spiral. Put new forms at the end, or the numbers in use would mean other forms.
constexpr Form_s forms[] = {{"albl_Normal", 1},        {"albl_Tapered", 2},  {"albl_TaperedRidge", 3},
                            {"albl_TaperedCurved", 3}, {"albl_TaperedN", 0}, {"albl_Spiral", 1}};

class Group_c : public Bars_c {
public:
    bool OnCommand(const DString_c& command) override {
        // The box is ticked only if the menu could be read.
        if (command == "CREATION_METHOD_CHANGED") return UpdateSpacingFields() && Tick("chkButSpacingsEnable");
        if (command == "REBAR_GROUP_TYPE_CHANGED") return UpdateCrossSections() && Tick("chkButRebarGroupTypeEnable");
        return Bars_c::OnCommand(command);
    }
    // The flag is cleared before the work and looked at once after it, so there is one message
    // however many groups kept their form. The message does not change the result.
    bool CanModify() override {
        isFormKept = false;
        const bool isDone = Bars_c::CanModify();
        if (isFormKept) ShowMessage(RebarFormsKept);
        return isDone;
    }

protected:
    Group_c(const DString_c& name, const DString_c& definition, int kind, dia_rebar_attr_t& applied, std::vector<int> offered,
            const char* title, const char* extension)
        : Bars_c(name, definition, kind, applied), offered(std::move(offered)) {
        Open(&shown, title, extension);
        LimitFromPlaneOffsets();
    }

    bool Write(coRebar_c& rebar) const override {  // a tapered group among others gets the rest
        dia_rebar_attr_t values = ValuesFor(rebar);
        // Null for a bar that is not a group, and then the form is not checked. The tick is
        // removed in the copy only, so the other bars still get the form. Calling Bars_c::Write
        // here would build the values anew and lose that change.
        const auto* group = dynamic_cast<const coRebarGroup_c*>(&rebar);
        if (group && values.group_type_enable && !diaCanTakeRebarForm(*group, values.rebar_group_type)) {
            values.group_type_enable = 0;
            isFormKept = true;
        }
        return diaWriteRebar(values, rebar, m_OthersKeepTheirs);
    }
    size_t MostPlaneOffsets() const override { return 2; }
    bool AreValuesFine(bool all) const override {
        // Spacings that are not ticked are checked only when all is asked for.
        if ((!all && !shown.spacings_enable) || diaAreRebarSpacingsFine(shown)) return true;
        ShowMessage(RebarSpacingsWrong);
        return false;
    }

    void FollowValues() override {
        std::vector<const char*> labels;
        for (const int form : offered) labels.push_back(diaGetLabelText(forms[form].label));
        const int form = shown.rebar_group_type;
        // The menu carries the form numbers and not its own positions: for circular groups the
        // second entry yields 5. It must be filled before the form is set, and UpdateCrossSections
        // comes later because it reads the form back from the menu.
        diaSetOptionMenuInts("optmnuRebarGroupType", labels.data(), offered.data(), int(offered.size()));
        diaFieldSetInt("optmnuRebarGroupType", form);
        UpdateSpacingFields();
        UpdateCrossSections();
        if (kind == REBAR_GROUP) return;
        // Their bars are bent by their shape, and have no legs.
        for (const char* field : {"txtFldBendingRadius", "optMnuStartOffset", "optMnuEndOffset"}) diaFieldSetAttribute0(field, false);
        diaFieldSetAttribute0("optmnuRebarGroupType", offered.size() > 1);
    }

private:
    static bool UpdateSpacingFields() {
        constexpr const char* fields[] = {"txtFldNumberOfBars", "txtFldTargetSpacing", "txtFldExactSpacing", "txtFldExactSpacingValues"};
        // Maps the creation method to the one field in the list above that stays open: method 3
        // gives 2, the exact spacing, and method 5 gives 3, the list of exact values. A method
        // that cannot be read or is out of range closes all four.
        constexpr int ofMethod[] = {0, 1, 2, 2, 2, 3, 2};
        int method = -1;
        const bool isRead = diaGetFieldValue("optMnuRebarMethod", &method);
        for (int i = 0; i < int(std::size(fields)); ++i)
            diaFieldSetAttribute0(fields[i], isRead && method >= 0 && method < int(std::size(ofMethod)) && ofMethod[method] == i);
        return isRead;
    }

    // Tapered sets the number to 2 and closes the field. The form with 0 sections opens it and
    // keeps what is typed, raised to at least 2, which is also the result if nothing can be read.
    // The range check on form has to come before the table is indexed.
    static bool UpdateCrossSections() {
        constexpr const char* field = "txtFldNrOfRebarCrossSections";
        int form = -1, typed = 0;
        const bool isRead = diaGetFieldValue("optmnuRebarGroupType", &form) && form >= 0 && form < int(std::size(forms));
        diaFieldSetAttribute0(field, isRead && !forms[form].sections);
        if (!isRead) return false;
        diaGetFieldValue(field, &typed);
        return diaFieldSetInt(field, forms[form].sections ? forms[form].sections : std::max(typed, 2));
    }

    mutable bool isFormKept = false;  // by one of the groups that were modified last
    const std::vector<int> offered;   // forms
};

class diaRebarGroup_ci : public Group_c {
public:
    diaRebarGroup_ci(const DString_c& name, const DString_c& definition)
        : Group_c(name, definition, REBAR_GROUP, diaGetRebarGroupAttributes(), {0, 1, 2, 3, 4, 5}, "albl_Bar_group_properties", ".rbg") {}

    bool Apply() override {
        // The pair holds copies, so before keeps the old values while Group_c::Apply changes
        // applied. Going from normal with 1 section to tapered with 2 restarts the creation
        // command, as other shapes have to be picked; a new grade alone does not.
        const auto picked = [&] { return std::pair(applied.rebar_group_type, applied.number_of_cross_sections); };
        const auto before = picked();
        if (!Group_c::Apply()) return false;
        if (picked() != before) RestartCreation("ail_create_rebar_group", "CoRebar.Group");
        return true;
    }
};

class diaRebarCurve_ci : public Group_c {
public:
    diaRebarCurve_ci(const DString_c& name, const DString_c& definition)
        : Group_c(name, definition, REBAR_CURVE, diaGetRebarCurveAttributes(), {0}, "albl_Curved_bar_group_properties", ".rcu") {}
};

class diaRebarCircle_ci : public Group_c {
public:
    // Normal and spiral, by their places in forms. With two of them the form menu stays open,
    // unlike that of curved groups.
    diaRebarCircle_ci(const DString_c& name, const DString_c& definition)
        : Group_c(name, definition, REBAR_CIRCLE, diaGetRebarCircleAttributes(), {0, 5}, "albl_Circular_bar_group_properties", ".rci") {}
};

}  // namespace

DIA_FACTORY(diaRebarSingle_ci);
DIA_FACTORY(diaRebarGroup_ci);
DIA_FACTORY(diaRebarCurve_ci);
DIA_FACTORY(diaRebarCircle_ci);

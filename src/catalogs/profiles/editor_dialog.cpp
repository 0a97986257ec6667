// The dialog of the editor of parametric profiles: the cross sections along the part and the table of variables. Those of a cross section
// carry its number in their names, as in "CS2.h". The user's own ones serve formulas. What has a value and is shown becomes a dimension in
// the name of the profile.

#include <algorithm>
#include <cstdlib>
#include <regex>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_status.h"
#include "catalogs/profiles/profile_preview.h"
#include "components/editor/parameter_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/questions/question.h"
#include "expression/expression.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "indexa/profile_items.h"

namespace {

using Row_t = dia_parameter_table_t;
using Profile_t = pdbMultiCSProfileItem_i;

constexpr char dialogName[] = "diaProfileEditor", tableName[] = "diaParameterTableTable";
constexpr int mostSections = 10, lengthType = 1, textType = 2, newPosition = 0;

// Ties the table's columns to the members of a row; DA_DIALOG below takes this list.
constexpr da_field_t columns[] = {DA_FIELD(Row_t, "ParameterNameCol", name),         DA_FIELD(Row_t, "ParameterLabelCol", label),
                                  DA_FIELD(Row_t, "ParameterEquationCol", equation), DA_FIELD(Row_t, "ParameterValueCol", value),
                                  DA_FIELD(Row_t, "ParameterTypeCol", type),         DA_FIELD(Row_t, "ParameterValueTypeCol", valueType),
                                  DA_FIELD(Row_t, "ParameterVisibility", visible),   {}};

// Section by section, the common variables before the overriding ones, and the user's own last.
// This order decides the rows' keys, which are positions in the list.
std::vector<Variable_s> variablesOf(Profile_t& profile) {
    std::vector<Variable_s> all;
    for (const int section : profile.GetCrossSectionNumbers())
        for (const auto& list : {profile.GetCommonParameters(section), profile.GetOverridingParameters(section)})
            all.insert(all.end(), list.begin(), list.end());
    const std::vector<Variable_s> own = profile.GetUserParameters();
    all.insert(all.end(), own.begin(), own.end());
    return all;
}

bool isFormula(const std::string& text) { return text.starts_with('='); }

// Compares whole names, so a formula with "CS2.h" doesn't use "h". Plain values and formulas that
// can't be parsed count as using nothing.
bool isUsedIn(const std::vector<Variable_s>& variables, const std::string& name) {  // by a formula
    return std::ranges::any_of(variables, [&](const Variable_s& variable) {
        const auto formula = isFormula(variable.equation) ? expression::Expression_c::Parse(variable.equation) : std::nullopt;
        return formula && std::ranges::count(formula->GetNames(), name) > 0;
    });
}

// Gives false so that a check can tell the user and fail in one statement.
bool refuse(const char* label) {
    msgShowInfoLabel(label);
    return false;
}

// The value column shows the result, the equation column what can be edited. For a variable that
// is no length, "=b*2" with b at 50 gives the value "100" and the equation "=b*2", while a plain
// "200" stands in both.
Row_t rowOf(Profile_t& profile, const Variable_s& variable) {
    Row_t row;
    tools::CopyUtf8(row.name, variable.name);
    tools::CopyUtf8(row.label, diaGetLabelText(variable.label.c_str()));
    tools::CopyUtf8(row.type, diaGetLabelText(variable.category.c_str()));
    row.valueType = variable.valueType;
    // A formula's result follows from other variables, so it is not shown as a dimension; Apply()
    // keeps the same rule when it writes.
    row.visible = variable.visible && !isFormula(variable.equation);
    const auto shown = [&](const std::string& text) { return variable.valueType == lengthType ? parameterShown(lengthType, text) : text; };
    double value = 0;
    if (!isFormula(variable.equation))
        tools::CopyUtf8(row.value, shown(variable.equation));
    else if (profile.Evaluate(variable.name, variable.equation, value))
        tools::CopyUtf8(row.value, shown(expression::Text(value)));
    // A plain value is copied as shown, in the user's units. Apply() compares the typed text with
    // this one to see whether it was changed.
    tools::CopyUtf8(row.equation, isFormula(variable.equation) ? variable.equation : row.value);
    return row;
}

class diaProfileEditorParameterTableControl_ci : public diaParameterTableControl_ci {
public:
    using diaParameterTableControl_ci::diaParameterTableControl_ci;

    // Refills the variables and the rows together, since a key is the position in that list plus
    // 1. If one were renewed without the other, Variable() would give a wrong entry for a row.
    // Without a current profile the table stays as it is.
    bool LoadCategory(const std::vector<int>& = {}) override {
        Profile_t* const profile = diaProfileEditorGetCurrent();
        if (!profile) return true;
        variables = variablesOf(*profile);
        ids.clear();
        Clear();
        for (const Variable_s& variable : variables) {
            const Row_t row = rowOf(*profile, variable);
            ids.push_back(static_cast<int>(ids.size()) + 1);
            if (!InsertRow(ids.back(), newPosition, &row)) return false;
        }
        return true;
    }

    // Applies the row under edit, stores the profile and loads the table again, whether or not
    // that worked. The reload replaces the list that Variable() points into, so no pointer from
    // before it may be used after. It also clears the rows, hence the new selection by key.
    bool ApplySelectedRow() override {
        Row_t row;
        int key = 0, count = 0;
        Profile_t* const profile = diaProfileEditorGetCurrent();
        if (isBusy || !profile || !GetSelectedRows(&key, &count, &row) || !Variable(key)) return false;
        const bool isApplied = Apply(*profile, row, *Variable(key)) && diaProfileEditorStore();
        LoadCategory();  // what follows from it too, or the old values
        SelectRow(key, true);
        return isApplied;
    }

    // Returns copies, so callers may change the profile or reload the table while they go through
    // them.
    std::vector<Variable_s> GetSelected() const {
        std::vector<int> rows, positions;
        diaTableGetSelection(m_Name, rows, positions);
        std::vector<Variable_s> selected;
        for (const int key : rows)
            if (const Variable_s* const variable = Variable(key)) selected.push_back(*variable);
        return selected;
    }

private:
    // Key 1 is the first entry, at index 0. Key 0 and keys beyond the list give null.
    const Variable_s* Variable(int key) const {
        return key > 0 && key <= std::ssize(variables) ? &variables[static_cast<size_t>(key) - 1] : nullptr;
    }

    // All refusals come before the parameter is taken out, so a refused name leaves the profile as
    // it was. "b2" passes the pattern, "2b" doesn't, nor does a name with a dot, which keeps the
    // user's names apart from those like "CS2.h". A name that a formula uses is refused, because
    // the formula would go on naming the old one.
    static bool Rename(Profile_t& profile, const std::string& before, const std::string& name) {
        static const std::regex word("[A-Za-z_][A-Za-z_0-9]*");
        Variable_s other;
        ProfileParameter parameter;
        if (!profile.IsUserParameter(before)) return refuse("albl_The_sketch_gives_this_name");
        if (!std::regex_match(name, word) || expression::IsReservedName(name)) return refuse("albl_ConstantAsParameterName");
        if (profile.FindVariable(name, 0, other)) return refuse("albl_ParameterAlreadyExists");
        if (isUsedIn(variablesOf(profile), before)) return refuse("albl_Variable_is_used_in_a_formula");
        if (!profile.TakeUserParameter(before, parameter)) return false;
        parameter.name = name;
        return profile.AddUserParameter(parameter);
    }

    // Takes over name, value, label and visibility in this order. The name must come first, as the
    // later steps look the variable up by the new one. An empty name or equation is no change.
    static bool Apply(Profile_t& profile, const Row_t& row, const Variable_s& before) {
        const std::string name = row.name, typed(tools::Trimmed(row.equation));
        if (name.empty() || typed.empty()) return false;
        if (name != before.name && !Rename(profile, before.name, name)) return false;

        // Stays text for words and formulas; only a plain number is turned into a double below.
        catalogs::Value_t value = typed;
        if (before.valueType == textType) {
            const bool isAcross = name.ends_with(".HorPos"), isUpright = name.ends_with(".VerPos");
            // The words must match exactly: Left, Middle or Right for a name ending in ".HorPos",
            // Top, Middle or Bottom for ".VerPos". Other text variables take any text.
            const bool isWord = typed == "Middle" || typed == (isAcross ? "Left" : "Top") || typed == (isAcross ? "Right" : "Bottom");
            if ((isAcross || isUpright) && !isWord) return refuse(isAcross ? "albl_Left_Middle_or_Right" : "albl_Top_Middle_or_Bottom");
        } else if (!isFormula(typed)) {
            // strtod() gives 0 for text without a number, so "abc" would silently become a zero.
            if (typed.find_first_of("0123456789") == typed.npos) return refuse("albl_Formula_is_not_valid");
            value = std::strtod((before.valueType == lengthType ? parameterStored(lengthType, typed) : typed).c_str(), nullptr);
        }
        // An unchanged text is not set again, so a change of the label or the visibility alone
        // leaves the stored value untouched.
        if (typed != rowOf(profile, before).equation && !profile.SetValue(name, before.owner, value))
            return refuse(name.ends_with(".Location") ? "albl_Relative_location_is_between_0_and_1" : "albl_Formula_is_not_valid");
        // Read afresh, because the equation in "before" may have been replaced just above; writing
        // the label with the old one would undo the new value.
        Variable_s now;
        if (profile.IsUserParameter(name) && profile.FindVariable(name, 0, now) &&
            std::string_view(row.label) != rowOf(profile, before).label)
            profile.SetUserParameter(name, now.valueType, now.equation, row.label);
        // Formulas and texts are set invisible whatever the row says.
        return profile.SetVisible(name, row.visible && !isFormula(typed) && before.valueType != textType);
    }

    std::vector<Variable_s> variables;  // by the rows' keys
};

class diaProfileEditor_ci : public diaParameterTableCommon_ci {
public:
    // Under another dialog name nothing is built: the pointers stay null and OnCommand() refuses
    // everything but a cancel.
    diaProfileEditor_ci(const DString_c& name, const DString_c& definition) : diaParameterTableCommon_ci(name, definition) {
        if (name != dialogName) return;
        Display(nullptr, true);
        auto made = std::make_unique<diaProfileEditorParameterTableControl_ci>(tableName, m_FrameObject);
        // Taken before the move, which empties "made" but leaves the control at its address. The
        // base's table owns it, this pointer only keeps the derived type at hand.
        variables = made.get();
        table = std::move(made);
        sections = std::make_unique<diaCommonListControl_ci>("diaCrossSectionList");
        Refresh();
    }

    // A cancel is accepted even without a table or a profile. The check after it covers the
    // handlers called from here, which use the current profile without testing it.
    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_CANCEL") return true;
        if (!variables || !diaProfileEditorGetCurrent()) return false;
        if (command == "COMMAND_OK") return table->ApplySelectedRow();
        if (command == "EDIT_PARAMETER_TABLE_ROW") {  // its row shows what holds
            table->ApplySelectedRow();
            FillSections();
            return true;
        }
        if (command == "ADD_PROFILE_VARIABLE") return AddParameter();
        if (command == "DELETE_PROFILE_VARIABLE") return DeleteSelected() && table->LoadCategory({});
        if (command == "SET_PARAMETER_TABLE" || command == "REFRESH_PARAMETER_TABLE" || command == "REFRESH_TABLE_DATA")
            return table->LoadCategory({});
        if (command == "HIGHLIGHT_PARAMETER") return HighlightSectionOfVariable();
        if (command == "ADD_CROSS_SECTION") return AddSection();
        if (command == "DELETE_CROSS_SECTION") return DeleteSection();
        if (command == "REFRESH_CROSS_SECTION_LIST") return Refresh();
        return command == "HIGHLIGHT_CROSS_SECTION" && HighlightSection();
    }
    // What data points to depends on the command: an int for the category, a DString_c for the
    // name of the cross section, which is empty if none is chosen. Other commands go to the base.
    bool OnCommandData(const DString_c& command, void* data) override {
        if (!data || !variables) return false;
        if (command == "GET_CATEGORY") {
            *static_cast<int*>(data) = 3;
            return true;
        }
        if (command != "GET_CROSS_SECTION_NAME") return diaParameterTableCommon_ci::OnCommandData(command, data);
        std::vector<std::string> chosen;
        sections->GetSelectedStrings(chosen);
        *static_cast<DString_c*>(data) = chosen.empty() ? "" : chosen[0];
        return false;
    }

    // One free number serves both name and label: with 3, the label is the translated word
    // followed by 3. The row appears only at the next load of the table.
    bool AddParameter() override {
        Profile_t* const profile = diaProfileEditorGetCurrent();
        ProfileParameter parameter;
        int number = 0;
        profile->GetNextFreeParameter(parameter.name, number);
        parameter.label = diaGetLabelText("albl_Parameter") + std::to_string(number);
        parameter.f4 = "0";
        parameter.f5 = "albl_Parameter";
        const bool isAdded = profile->AddUserParameter(parameter) && diaProfileEditorStore();
        qzAssert(isAdded, "isAdded");
        return isAdded;
    }
    // Looks for uses anew for each variable, as an earlier deletion may have removed the formula
    // in question. With b as "=a*2" and both selected, b before a deletes both; a before b refuses
    // a and deletes b. The profile is stored once at the end, if anything went.
    bool DeleteSelected() override {
        Profile_t* const profile = diaProfileEditorGetCurrent();
        bool isAny = false;
        for (const Variable_s& variable : variables->GetSelected()) {
            if (!profile->IsUserParameter(variable.name))
                msgShowInfoLabel("albl_The_sketch_gives_this_variable");
            else if (isUsedIn(variablesOf(*profile), variable.name))
                msgShowInfoLabel("albl_Variable_is_used_in_a_formula");
            else
                isAny |= profile->DeleteUserParameter(variable.number);
        }
        return isAny && diaProfileEditorStore();
    }

private:
    bool Refresh() { return FillSections() && table->LoadCategory({}); }

    // The selection is read before the list is cleared and its first entry is set again
    // afterwards. An entry shows the name and the number, as names may repeat: AddSection() gives
    // each new section the sketch of the first. Without a profile the list is left empty.
    bool FillSections() {
        Profile_t* const profile = diaProfileEditorGetCurrent();
        std::vector<int> chosen;
        sections->GetSelected(chosen);
        sections->Clear();
        for (const int number : profile ? profile->GetCrossSectionNumbers() : std::vector<int>())
            if (std::string name; profile->GetCrossSectionName(number, name) && !name.empty())
                sections->AddEntry(name + " " + std::to_string(number), number);
        const bool isFilled = sections->UpdateList();
        if (!chosen.empty()) sections->SelectItems(chosen.data(), 1);
        return isFilled;
    }

    static void Warn(const char* title, const std::string& message) {
        diaQuestion_c question;
        question.SetThirdText("warning");
        question.SetTitle(title);
        question.SetMessage(message.c_str());
        question.SetButton1("albl__Close", 1);
        question.Ask();
    }

    // With 9 sections a tenth is added, with 10 the user is warned. The new one uses the sketch of
    // section 1. The chain stops at the first failure, so nothing is stored unless the section was
    // added.
    bool AddSection() {
        Profile_t* const profile = diaProfileEditorGetCurrent();
        if (profile->GetCrossSectionNumbers().size() >= mostSections) {
            Warn("albl_Cross_Section_Limit", diaGetLabelText("albl_Warning_Max_Cross_Section_Number") + std::to_string(mostSections));
            return false;
        }
        std::string sketch;
        return profile->GetCrossSectionName(1, sketch) && diaProfileEditorAddSection(sketch) && diaProfileEditorStore() && Refresh();
    }

    // Needs exactly one chosen section and at least three in all, so two remain. Number 1 must
    // stay: AddSection() takes its sketch from there.
    bool DeleteSection() {
        Profile_t* const profile = diaProfileEditorGetCurrent();
        std::vector<int> chosen;
        if (!sections->GetSelected(chosen) || chosen.size() != 1 || profile->GetCrossSectionNumbers().size() < 3) return false;
        if (chosen[0] == 1) {
            Warn("warning", "albl_Cross_Section_Undeletable");
            return false;
        }
        // The profile itself decides here; its refusal is told as a use in a formula.
        if (!profile->DeleteCrossSection(chosen[0])) return refuse("albl_Variable_is_used_in_a_formula");
        return diaProfileEditorStore() && Refresh();
    }

    // Needs exactly one chosen section, since only one place can be marked at a time.
    bool HighlightSection() {
        std::vector<int> chosen;
        double place = 0;
        if (!sections->GetSelected(chosen) || chosen.size() != 1 || !diaProfileEditorGetCurrent()->GetCrossSectionPlace(chosen[0], place))
            return false;
        diaProfileEditorHighlight(place);
        return true;
    }

    // A variable with an owner belongs to that section. For one without, the sections are searched
    // in order for a formula that names it: if sections 2 and 3 both have "=P1/2", P1 leads to 2.
    // Only the first selected variable counts.
    bool HighlightSectionOfVariable() {  // the first that uses it
        Profile_t* const profile = diaProfileEditorGetCurrent();
        const std::vector<Variable_s> selected = variables->GetSelected();
        if (selected.empty()) return false;
        int section = selected[0].owner;
        for (const int number : profile->GetCrossSectionNumbers())
            if (!section && isUsedIn(profile->GetCommonParameters(number), selected[0].name)) section = number;
        if (!section) return false;
        std::vector<int> chosen;
        sections->GetSelected(chosen);
        // Compared as a whole, so two chosen sections are reduced to the right one;
        // HighlightSection() accepts no more than one.
        if (chosen != std::vector{section}) {
            sections->DeselectSelected();
            sections->SelectItems(&section, 1);
        }
        return HighlightSection();
    }

    diaProfileEditorParameterTableControl_ci* variables = nullptr;  // the table, as what it is
    std::unique_ptr<diaCommonListControl_ci> sections;
};

// Sends the commands in the order given, and none without a manager or a dialog name. The answer
// is 0 in either case.
int send(const char* dialog, std::initializer_list<const char*> commands) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    for (const char* command : commands)
        if (manager && dialog && *dialog) manager->SendCommand(dialog, command);
    return 0;
}

int addSection(const char* dialog) { return send(dialog, {"ADD_CROSS_SECTION"}); }
// The refresh is sent separately because adding changes only the profile; deleting reloads the
// table within its own command, and adding a section refreshes both lists.
int addVariable(const char* dialog) { return send(dialog, {"ADD_PROFILE_VARIABLE", "REFRESH_PARAMETER_TABLE"}); }
int deleteVariable(const char* dialog) { return send(dialog, {"DELETE_PROFILE_VARIABLE"}); }

}  // namespace

DA_DIALOG(diaProfileEditor, columns);
DIA_FACTORY(diaProfileEditor_ci);
// The three callbacks by which the dialog's buttons reach the functions above; each gets the name
// of the dialog to send to.
DA_CALLBACK_AS(diaAddCrossSectionBCB, addSection);
DA_CALLBACK_AS(diaProfileAddVariableBCB, addVariable);
DA_CALLBACK_AS(diaProfileDeleteVariableBCB, deleteVariable);

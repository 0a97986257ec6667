/*
 * Runs the dialog in which the values of rebar meshes are set and written to meshes. The record
 * "shown" holds what the dialog displays: it is filled from the applied record on opening, read
 * again from the fields before a handler computes with it, and copied back by Keep. A typed mesh
 * name pulls measures out of the catalog, while typed measures go the other way and look up a
 * name. Write puts the record into one mesh and may refuse it, which CanModify learns afterwards
 * through refusedForm.
 */
#include <algorithm>
#include <set>
#include <string>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "base/tools/unit_settings.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/object/rebar_dialogs.h"
#include "dialogs/reinforcement/mesh_measures.h"
#include "dialogs/reinforcement/rebar_attributes.h"
#include "dialogs/reinforcement/rebar_dialog.h"
#include "dialogs/reinforcement/rebar_values.h"
#include "misc/objects/rebar_commands.h"

namespace {

// The numbers 0, 1 and 2 are compared with form_type, so a new order here would change the meaning
// of values already stored.
enum Form_e { Polygon, Rectangle, Bent };

// Bound at start-up to a function-local static, which is built on the first call, so the order in
// which source files are initialised does not matter.
dia_rebar_mesh_attr_t& shown = diaGetRebarMeshDialogRecord();

void allow(std::initializer_list<const char*> fields, bool isAllowed) {
    for (const char* field : fields) diaFieldSetAttribute0(field, isAllowed);
}

class diaRebarMesh_ci : public diaRebarCommon_ci {
public:
    diaRebarMesh_ci(const DString_c& name, const DString_c& definition) : diaRebarCommon_ci(name, definition) {
        // Copied before Open gets the address of the record, so the dialog starts from the applied
        // values and not from leftovers of an earlier one.
        shown = diaGetRebarMeshAttributes();
        Open(&shown, "albl_Mesh_properties", ".rbm");
        LimitFromPlaneOffsets();
    }

    // The fields are read first because FollowValues decides by form_type and SpacingType in the
    // record, and MostPlaneOffsets by form_type.
    bool OnCommand(const DString_c& command) override {
        if (command != "MESH_FORM_CHANGED" && command != "CREATION_METHOD_CHANGED") return diaRebarCommon_ci::OnCommand(command);
        if (!diaGetFieldValues()) return false;
        FollowValues();
        return LimitFromPlaneOffsets();
    }

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        // The value is the name of the field to check here, not the number typed in it.
        if (command == "CMD_CHECK_OVERHANG_VALUE") return CheckOverhang(value);
        if (command == "MESH_NAME_TYPED") {
            // Ticked before the fields are read, as what was typed is meant to be applied.
            Tick("chkButMeshCatalogTypeEnable");
            return TakeFromCatalog();
        }
        if (command == "MESH_SIZE_TYPED") {
            Tick("chkButMeshDiameterEnable");
            return NameByMeasures();
        }
        if (command == "MESH_DISTANCE_TYPED") {
            Tick("chkButMeshPitchingEnable");
            return NameByMeasures();
        }
        return diaRebarCommon_ci::OnCommandValue(command, value);
    }

    bool Apply() override {
        // A copy of the number, since the accessor returns a reference and the comparison below
        // reads the same record again after the values were applied.
        const int before = diaGetRebarMeshAttributes().form_type;
        if (!diaRebarCommon_ci::Apply()) return false;
        if (before != diaGetRebarMeshAttributes().form_type) RestartCreation("ail_create_rebar_mesh", "CoRebar.Mesh");
        return true;
    }

    bool CanModify() override {
        // Cleared before the base class runs, or a refusal from an earlier run would be reported
        // again.
        refusedForm = 0;
        const bool isDone = diaRebarCommon_ci::CanModify();
        if (refusedForm) {  // back to what it is
            ShowMessage(RebarTypeIsFixed);
            const diaCurrentDialogScope_c scope{m_Name};
            // Reading the fields before form_type is put back keeps the other typed values, which
            // ShowRecord would otherwise overwrite with older ones.
            diaGetFieldValues();
            shown.form_type = refusedForm - 1;
            ShowRecord();
        }
        return isDone;
    }

private:
    bool IsOfKind(const coRebar_c& rebar) const override { return dynamic_cast<const coRebarMesh_c*>(&rebar); }
    bool Read(const coRebar_c& rebar) override {
        // The kind is tested first because the cast to a reference throws for another kind of
        // rebar.
        return IsOfKind(rebar) && diaReadRebarMesh(dynamic_cast<const coRebarMesh_c&>(rebar), shown);
    }
    bool Write(coRebar_c& rebar) const override {
        auto& mesh = dynamic_cast<coRebarMesh_c&>(rebar);
        dia_rebar_mesh_attr_t itsOwn;
        diaReadRebarMesh(mesh, itsOwn);
        // Tested before anything is written, so a refused mesh stays entirely as it was. An
        // unticked form, or one equal to the mesh's own, passes.
        if (shown.form_type_enable && itsOwn.form_type != shown.form_type) {
            refusedForm = itsOwn.form_type + 1;
            return false;
        }
        // Asked before writing: afterwards the old name would be compared with new measures and
        // would seem to be chosen by hand.
        const bool isNamedByMeasures = itsOwn.aMeshCatalogType == NameOf(itsOwn);
        // A copy takes in what belongs to this mesh, so that shown stays the same for other
        // meshes.
        dia_rebar_mesh_attr_t values = shown;
        diaPutOwnValues(m_Kept, &values, &itsOwn);
        if (!diaWriteRebarMesh(values, mesh, m_OthersKeepTheirs)) return false;
        const bool areAllGiven = shown.grade_enable && shown.size_enable && shown.PitchingEnable && shown.LeftOverhangEnable;
        // A name that did not come from the measures is left as written, and so is that of a mesh
        // which got all four groups of measures from the dialog.
        if (!m_OthersKeepTheirs || areAllGiven || !isNamedByMeasures) return true;
        diaReadRebarMesh(mesh, itsOwn);  // the shown name is that of the shown measures, of which this one has got some
        mesh.SetCatalogName(NameOf(itsOwn));
        return true;
    }
    void Keep() const override { diaGetRebarMeshAttributes() = shown; }
    bool HasUserAttributesOn() const override { return shown.more_enable; }
    void SetEnables(int value) override { diaSetRebarEnables(shown, value); }
    size_t MostPlaneOffsets() const override { return shown.form_type == Bent ? 2 : 1; }

    bool IsRebarInDatabase() const override { return AreInDatabase(shown.grade, shown.LongitudinalDiameter, shown.CrossDiameter); }
    // Unticked values are taken from the rebar itself. With just the grade ticked, the shown grade
    // is looked up with the diameters this mesh already has.
    bool WouldBeInDatabase(const coRebar_c& rebar) const override {
        std::string longitudinal, cross;
        dynamic_cast<const coRebarMesh_c&>(rebar).GetSizeTexts(longitudinal, cross);
        const std::string grade = shown.grade_enable ? shown.grade : rebar.GetGrade();
        return shown.size_enable ? AreInDatabase(grade, shown.LongitudinalDiameter, shown.CrossDiameter)
                                 : AreInDatabase(grade, longitudinal, cross);
    }
    // Both lists must have wires, and each different size must be known as a bar or as a wire of a
    // catalog mesh. "5*8 10" expands to six wires but needs two lookups, for 8 and 10.
    static bool AreInDatabase(const std::string& grade, const std::string& longitudinal, const std::string& cross) {
        for (const std::string& list : {longitudinal, cross}) {
            const std::vector<std::string> sizes = diaRebarExpandRepeatList(list);
            if (sizes.empty()) return false;
            for (const std::string& size : std::set(sizes.begin(), sizes.end()))
                if (!diaIsRebarInCatalog(grade, size) && !diaIsWireOfMesh(grade, size)) return false;
        }
        return true;
    }

    // Diameter lists are compared as texts, and an unticked value never counts as a difference.
    bool GivesOtherBars(const coRebar_c& rebar) const override {
        std::string longitudinal, cross;
        dynamic_cast<const coRebarMesh_c&>(rebar).GetSizeTexts(longitudinal, cross);
        return (shown.grade_enable && rebar.GetGrade() != shown.grade) ||
               (shown.size_enable && (longitudinal != shown.LongitudinalDiameter || cross != shown.CrossDiameter));
    }

    // Unless all values are to be checked, unticked spacings are skipped. Otherwise both lists
    // need distances above zero, and exact spacing allows one in each: "150 200" passes with
    // varying spacing but is refused with ExactSpacing. A list that can't be parsed comes back
    // empty and is refused too.
    bool AreValuesFine(bool all) const override {
        if (!all && !shown.SpacingTypeEnable && !shown.PitchingEnable) return true;
        for (const char* list : {shown.SpacingX, shown.SpacingY}) {
            const std::vector<double> spacings = diaRebarDistances(list);
            const bool isFine = !spacings.empty() && std::ranges::all_of(spacings, [](double one) { return one > 0; }) &&
                                (shown.SpacingType != ExactSpacing || spacings.size() == 1);
            if (!isFine) {
                ShowMessage(RebarSpacingsWrong);
                return false;
            }
        }
        return true;
    }

    std::optional<Hook_s> HookOf(End_e end) override {
        if (end == Start) return Hook_s{shown.start_hook_type, shown.start_hook_angle, shown.start_hook_radius, shown.start_hook_length};
        return Hook_s{shown.end_hook_type, shown.end_hook_angle, shown.end_hook_radius, shown.end_hook_length};
    }
    bool GetStandardHook(int shape, double (&values)[3]) const override {
        // The first wire stands for the whole list: "10 6*8" gives the hook of size 10. Without
        // any wire there is no hook to look up.
        const std::vector<std::string> sizes = diaRebarExpandRepeatList(shown.LongitudinalDiameter);  // these wires have the hooks
        return !sizes.empty() && diaGetStandardHook(shown.grade, sizes[0], shown.bending_radius, shape, values);
    }

    // Works from the record, not the fields, so callers have to read the fields first. Width and
    // length are open just for a rectangle with exact spacing, because diaSettleMesh computes them
    // from the distances when these vary.
    void FollowValues() override {
        const int form = shown.form_type;
        // What the catalog of meshes gives is changed there.
        allow({"txtFldGrade", "chkButMeshGradeEnable"}, false);
        allow({"chkButRebarWidthEnable", "txtFldWidth", "chkButRebarLengthEnable", "txtFldLength"},
              form == Rectangle && shown.SpacingType == ExactSpacing);
        allow({"chkButBendingRadiusEnable", "txtFldBendingRadius", "chkButEndOffsetEnable", "txtFldEndOffset", "optMnuStartOffset",
               "optMnuEndOffset", "ShapeTab"},
              form == Bent);
        allow({"chkButStartOffsetEnable", "txtFldStartOffset"}, form != Polygon);
    }

    // A mesh has the bars of the catalog's mesh of its name; one that the catalog doesn't know keeps its own.
    bool TakeFromCatalog() {
        catalogs::MeshCatalog_i* const catalog = catalogs::GetMeshCatalog();
        if (!catalog || !diaGetFieldValues()) return false;
        const std::vector<catalogs::Mesh_s>& meshes = catalog->All();
        // One name can occur in several grades, so a mesh that also has the shown grade goes
        // first; failing that, the first with the name is taken and brings its own grade along.
        auto found =
            std::ranges::find_if(meshes, [](const auto& mesh) { return mesh.name == shown.aMeshCatalogType && mesh.grade == shown.grade; });
        if (found == meshes.end()) found = std::ranges::find(meshes, shown.aMeshCatalogType, &catalogs::Mesh_s::name);
        // An unknown name is no failure: the record keeps its measures under that name.
        if (found == meshes.end()) return true;
        diaTakeMesh(*found, shown);
        ShowRecord();
        for (const char* checkBox : diaMeshCatalogCheckBoxes) Tick(checkBox);
        return true;
    }

    // Without a catalog the search runs over an empty span, ends at its end and gives the label
    // for custom meshes. Length and width count for a rectangle only.
    static std::string NameOf(const dia_rebar_mesh_attr_t& values) {
        catalogs::MeshCatalog_i* const catalog = catalogs::GetMeshCatalog();
        const std::span<const catalogs::Mesh_s> meshes = catalog ? catalog->All() : std::span<const catalogs::Mesh_s>();
        const auto known = diaFindMesh(meshes, values, values.form_type == Rectangle);
        return known == meshes.end() ? diaGetLabelText("albl_Custom_Mesh") : known->name;
    }

    bool NameByMeasures() {
        if (!catalogs::GetMeshCatalog() || !diaGetFieldValues()) return false;
        const std::string name = NameOf(shown);
        // Nothing is ticked or written when the name already fits.
        if (name == shown.aMeshCatalogType) return true;
        Tick("chkButMeshCatalogTypeEnable");
        return diaFieldSetString("txtMeshCatalogType", name);
    }

    bool CheckOverhang(const DString_c& field) {  // it stays as it was typed
        double value = 0;
        if (field.IsEmpty() || !diaGetFieldValue(field, &value)) return false;
        const bool isLeft = field.String().find("Left") != std::string::npos;
        Tick(isLeft ? "chkButLeftOverhangEnable" : "chkButRightOverhangEnable");
        NameByMeasures();
        // Too small a value is reported and its field selected, yet the answer is still true, as
        // the field itself could be read.
        if (value >= diaLeastMeshOverhang) return true;
        ShowMessage(RebarOverhangSmall);
        diaSelectDialogField((m_Name.String() + ":" + field.String()).c_str());
        return true;
    }

    // Mutable because Write is const. Zero means no refusal, so Polygon, which is 0 itself, is
    // kept as 1.
    mutable int refusedForm = 0;  // + 1, of the first mesh that could not change its form
};

}  // namespace

DIA_FACTORY(diaRebarMesh_ci);

// Goes by the applied record, so a form chosen in the open dialog has no effect here until it is
// applied.
int diaGetRebarMeshKind() { return coRebarMesh_c::MeshTypeOfForm(diaGetRebarMeshAttributes().form_type); }
int GetMeshType() { return diaGetRebarMeshKind(); }

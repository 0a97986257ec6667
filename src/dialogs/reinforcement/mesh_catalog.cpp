// The catalog of meshes: a tree of grades and names, and the measures of the chosen mesh, which can be changed before they go to the dialog
// that opened it. That is the mesh dialog, or one that names its fields in the parameter of its button.

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "base/kit/callback.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/tree_control.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/dialog_commands.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/reinforcement/mesh_measures.h"
#include "dialogs/reinforcement/opener_fields.h"
#include "dialogs/reinforcement/rebar_attributes.h"
#include "fundora/text.h"

namespace {

using Values_t = dia_rebar_mesh_attr_t;

constexpr const char* dialogName = "rebar_mesh_catalog";
constexpr const char* meshDialog = "rebar_mesh";
enum Form_e { Polygon, Rectangle, Bent };

struct Field_s {
    const char *command, *name, *key, *toggleKey;  // of a value: what tells the opener's field, the own field, keys of a button's parameter
};
// The place of a row also indexes ofParent, togglesOfParent and the texts carried between the
// dialogs. Those arrays take their size from this table, so a new field needs only a new row.
constexpr Field_s fields[] = {
    {"SET_MESH_CATALOG_TYPE_FIELD", "txtMeshCatalogType", "TextField", "chkButTextField"},
    {"SET_MESH_GRADE_FIELD", "txtFldGrade", "txtFldGrade", "chkButTxtFldGrade"},
    {"SET_LONGITUDINAL_DIAMETER_FIELD", "txtLongitudinalDiameter", "txtLongitudinalDiameter", "chkButTxtLongitudinalDiameter"},
    {"SET_CROSS_DIAMETER_FIELD", "txtCrossDiameter", "txtCrossDiameter", "chkButTxtCrossDiameter"},
    {"SET_LONGITUDINAL_PITCHING_FIELD", "txtLongitudinalPitching", "txtLongitudinalPitching", "chkButTxtLongitudinalPitching"},
    {"SET_CROSS_PITCHING_FIELD", "txtCrossPitching", "txtCrossPitching", "chkButTxtCrossPitching"},
    {"SET_LONGITUDINAL_LEFT_OVERHANG_FIELD", "txtLongitudinalLeftOverhang", "txtLongitudinalLeftOverhang",
     "chkButTxtLongitudinalLeftOverhang"},
    {"SET_CROSS_LEFT_OVERHANG_FIELD", "txtCrossLeftOverhang", "txtCrossLeftOverhang", "chkButTxtCrossLeftOverhang"},
    {"SET_LONGITUDINAL_RIGHT_OVERHANG_FIELD", "txtLongitudinalRightOverhang", "txtLongitudinalRightOverhang",
     "chkButTxtLongitudinalRightOverhang"},
    {"SET_CROSS_RIGHT_OVERHANG_FIELD", "txtCrossRightOverhang", "txtCrossRightOverhang", "chkButTxtCrossRightOverhang"},
    {"SET_LONGITUDINAL_MESH_SIZE_FIELD", "txtFldLength", "txtFldLength", "chkButTxtFldLength"},
    {"SET_CROSS_MESH_SIZE_FIELD", "txtFldWidth", "txtFldWidth", "chkButTxtFldWidth"},
    {"SET_SPACING_TYPE_FIELD", "optMenuSpacingType", "optMenuSpacingType", "chkButSpacingsEnable"}};

// Cuts a list to its first distance: 100, 150 and 200 become 100. A list of one or none is left as
// it was typed.
void keepFirstDistance(char (&list)[1022]) {
    const std::vector<double> distances = diaRebarDistances(list);
    if (distances.size() > 1) tools::CopyUtf8(list, models().FormatList({distances.data(), 1}));
}

// The button's callback sends the opener's name and field names, then the command that loads the
// opener's values. From there each change runs from the fields into shown, through Show and back
// to the fields; Apply finally hands the field texts to the opener.
class diaRebarMeshCatalog_ci : public diaCommonDialog_ci {
public:
    diaRebarMeshCatalog_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        if (!Display(&shown)) return;
        tree.emplace("treeMeshControl", m_FrameObject);
        // Without a catalog the tree stays empty, and values can still be typed.
        if (catalogs::MeshCatalog_i* const catalog = catalogs::GetMeshCatalog()) meshes = catalog->All();
        int row = 0, grade = 0;
        for (size_t i = 0; i < meshes.size(); ++i) {
            // A grade row starts whenever the grade differs from that of the mesh before, so a
            // grade whose meshes are not side by side would appear more than once. With two meshes
            // of one grade and one of another, the grades are rows 1000000 and 1000001 and the
            // meshes rows 1 to 3. Row 0 is the top, hence the count from 1.
            if (!i || meshes[i].grade != meshes[i - 1].grade)
                tree->InsertRow(0, grade = firstGrade + row++, 0, meshes[i].grade.c_str(), "");
            tree->InsertRow(grade, int(i) + 1, 0, meshes[i].name.c_str(), "");
        }
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "CMD_MESH_TREE_SELECTED") return ShowSelected();
        if (command == "CMD_SET_SPACING_TYPE_AND_DIMENTION" || command == "CREATION_METHOD_CHANGED") return ApplySpacingType();
        if (command == "CMD_CHECK_CUSTOM_MESH") {
            if (!diaGetFieldValues()) return false;
            Show();
            return true;
        }
        if (command == "SET_MESH_CATALOG_TYPE_AND_GRADE") return LoadFromParent();
        if (command == "CMD_SET_MESH_PARAMETERS" || command == "COMMAND_OK" || command == "COMMAND_APPLY") return Apply();
        return diaCommonDialog_ci::OnCommand(command);
    }

    bool OnCommandValue(const DString_c& command, const DString_c& value) override {
        if (command == "SET_PARENT_DIALOG_NAME") {
            parent = value.String();
            return true;
        }
        for (size_t i = 0; i < std::size(fields); ++i) {
            if (command == fields[i].command) {
                ofParent[i] = value.String();
                return true;
            }
            // The name with this ending carries the opener's check box for the same value, kept at
            // the same place as its field.
            if (command.String() == fields[i].command + std::string("_ENABLE")) {
                togglesOfParent[i] = value.String();
                return true;
            }
        }
        return false;
    }

    bool Apply() override {
        if (!diaGetFieldValues()) return false;
        // Show must come before Give, which reads the texts from the fields and so hands over the
        // settled values.
        Show();
        return Give();
    }

private:
    static constexpr int firstGrade = 1'000'000;  // rows of grades; each mesh has its place from 1

    bool HasSizeOfItsOwn() const {  // other forms are as large as what was picked for them
        return parent != meshDialog || shown.form_type == Rectangle;
    }

    void Show() {
        // Settled first, so that the search, the name and the fields all work with the same
        // values. A mesh that is not found gets the label of a custom mesh, and the tree's
        // selection is left alone.
        diaSettleMesh(shown);
        const auto known = diaFindMesh(meshes, shown, HasSizeOfItsOwn());
        const bool isKnown = known != std::span<const catalogs::Mesh_s>(meshes).end();
        tools::CopyUtf8(shown.aMeshCatalogType, isKnown ? known->name : diaGetLabelText("albl_Custom_Mesh"));
        diaSetFieldValues();
        const bool isExact = shown.SpacingType == ExactSpacing;
        // Either the right overhangs or the length and width are open, depending on the spacing
        // type. A polygon from the mesh dialog has no size of its own, so with exact spacing all
        // four are closed.
        for (const char* field : {"txtLongitudinalRightOverhang", "txtCrossRightOverhang"}) diaFieldSetAttribute0(field, !isExact);
        for (const char* field : {"txtFldLength", "txtFldWidth"}) diaFieldSetAttribute0(field, isExact && HasSizeOfItsOwn());
        // The place in meshes plus 1 is the row number given in the constructor: the third mesh
        // has row 3.
        if (isKnown) tree->SelectRow(int(&*known - meshes.data()) + 1);
    }

    bool ShowSelected() {
        int row = 0;
        DString_c text;
        // Rows of grades lie far above the number of meshes, so choosing one ends here and changes
        // nothing.
        if (!tree->GetSelectedRow(nullptr, &row, nullptr, text) || row < 1 || row > int(meshes.size())) return false;
        // Brings typed values into shown first, so that those the mesh does not set survive when
        // Show fills the fields again.
        diaGetFieldValues();
        diaTakeMesh(meshes[row - 1], shown);
        Show();
        return true;
    }

    bool ApplySpacingType() {
        if (!diaGetFieldValues()) return false;
        // Must happen before Show, which settles the mesh and looks it up by the shortened lists.
        if (shown.SpacingType == ExactSpacing) {
            keepFirstDistance(shown.SpacingX);
            keepFirstDistance(shown.SpacingY);
        }
        Show();
        return true;
    }

    bool LoadFromParent() {
        if (parent == meshDialog) {
            // Makes the mesh dialog the current one, so its fields are read into its own record,
            // which is then copied whole. The scope ends with this branch, so Show works on the
            // catalog again.
            const diaCurrentDialogScope_c scope{meshDialog};
            if (!scope || !diaGetFieldValues()) return false;
            shown = diaGetRebarMeshDialogRecord();
        } else {
            std::string texts[std::size(fields)];
            {
                const diaCurrentDialogScope_c scope{parent.c_str()};
                if (!scope) return false;
                std::ranges::transform(ofParent, texts, diaReadFieldAsText);
            }
            // An empty text leaves the catalog's own value in place.
            for (size_t i = 0; i < std::size(fields); ++i)
                if (!texts[i].empty()) diaWriteFieldFromText(fields[i].name, texts[i]);
            diaGetFieldValues();
        }
        // Only varying spacing is kept; any other type is shown as exact.
        if (shown.SpacingType != VaryingSpacing) shown.SpacingType = ExactSpacing;
        Show();
        return true;
    }

    bool Give() const {
        std::string texts[std::size(fields)];
        // Read before the scope below makes the opener current. If the opener cannot be made
        // current, nothing is handed over and Apply fails.
        std::ranges::transform(fields, texts, [](const Field_s& field) { return diaReadFieldAsText(field.name); });
        const diaCurrentDialogScope_c scope{parent.c_str()};
        if (!scope) return false;
        for (size_t i = 0; i < std::size(fields); ++i) {
            const bool isOfMeshDialog = parent == meshDialog;
            // The mesh dialog has the same field names as the catalog, others use the names they
            // sent. For those a box is ticked only if its field was written.
            if (diaWriteFieldFromText(isOfMeshDialog ? fields[i].name : ofParent[i], texts[i]) && !isOfMeshDialog)
                diaEnableOnCB(parent.c_str(), nullptr, togglesOfParent[i].c_str());
        }
        if (parent != meshDialog) return true;
        for (const char* toggle : diaMeshCatalogCheckBoxes) diaEnableOnCB(meshDialog, nullptr, toggle);
        // Sent last, when all values and ticks are in place.
        diaSendCommandToDialog(meshDialog, "MESH_FORM_CHANGED", nullptr);
        return true;
    }

    std::optional<diaCommonTreeControl_ci> tree;
    // Tree rows refer to meshes by place, so the list must keep its order once the rows exist.
    std::vector<catalogs::Mesh_s> meshes;
    Values_t shown;
    std::string parent, ofParent[std::size(fields)], togglesOfParent[std::size(fields)];
};

int diaMeshTreeSelectedCB(const char* dialog) {
    diaSend(dialog, "CMD_MESH_TREE_SELECTED");
    return 0;
}

int diaMeshTreeDoubleClickCB(const char* dialog) {
    // The mesh is taken over first; the command that hands it on and closes goes out only if the
    // first send returns zero.
    if (!diaSend(dialog, "CMD_MESH_TREE_SELECTED")) diaSendAndClose(dialog, "CMD_SET_MESH_PARAMETERS");
    return 0;
}

int diaPitchingCB(const char* dialog) {
    diaSend(dialog, "CMD_SET_SPACING_TYPE_AND_DIMENTION");
    return 0;
}

int diaCustomizeMeshCB(const char* dialog) {
    diaSend(dialog, "CMD_CHECK_CUSTOM_MESH");
    return 0;
}

int diaSelectMeshCatalogTypeCB(const char* dialog, const char*, const char* parameter) {
    diaDialogManager_c* const manager = diaGetDialogManager();
    if (!dialog || !manager || !manager->ShowDialogByName(dialogName)) return 0;
    const std::string text = parameter ? parameter : "";
    // A name given under the command itself wins over one given under the key. Empty results are
    // sent too, which clears what an earlier opener left behind.
    const auto sendField = [&](const std::string& command, const char* key) {  // the key may also be the command itself
        const std::string named = diaButtonParameter(text, command);
        manager->SendCommandValue(dialogName, command, named.empty() ? diaButtonParameter(text, key) : named);
    };
    manager->SendCommandValue(dialogName, "SET_PARENT_DIALOG_NAME", dialog);
    for (const Field_s& field : fields) {
        sendField(field.command, field.key);
        sendField(field.command + std::string("_ENABLE"), field.toggleKey);
    }
    // Has to come last, since loading uses the opener and field names sent above.
    manager->SendCommand(dialogName, "SET_MESH_CATALOG_TYPE_AND_GRADE");
    return 0;
}

}  // namespace

DIA_FACTORY(diaRebarMeshCatalog_ci);
DA_CALLBACK(diaMeshTreeSelectedCB);
DA_CALLBACK(diaMeshTreeDoubleClickCB);
DA_CALLBACK(diaPitchingCB);
DA_CALLBACK(diaCustomizeMeshCB);
DA_CALLBACK(diaSelectMeshCatalogTypeCB);

/*
 * Shows the general settings of the edited component in a dialog and writes them back on OK.
 * Read() fetches the model record and works out the type, Show() turns it into dialog values, and
 * the layout functions decide which fields can be used. The values first shown are kept in a
 * second record, against which Write() compares to find out whether anything has to be stored.
 * Joints and parts have different model records, so the type decides which of the two is used
 * throughout.
 */
#include <algorithm>
#include <memory>
#include <string>

#include "base/model_library.h"
#include "components/editor/editor_dialogs.h"
#include "components/editor/settings_layout.h"
#include "corpa/objects/connections.h"
#include "corpa/records/component.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/framework/common_dialog.h"
#include "dialogs/framework/da_dialogs.h"
#include "dialogs/framework/dialog_factories.h"
#include "dialogs/framework/dialog_manager.h"
#include "dialogs/object/connections/connection_record.h"
#include "fundora/text.h"
#include "model/components/component_editor.h"

// The general settings of the component that is open in the editor. Its instances follow when it is saved.

struct dia_custom_component_settings_dialog_t : dia_custom_object_create_dialog_t {};

namespace {

using Record = dia_custom_component_settings_dialog_t;

// Ties the dialog's field names to members of the record. Type, name and the two offsets have no
// field here, so reading the fields leaves them alone.
constexpr da_field_t fields[] = {DA_FIELD(Record, "Text_133", description),
                                 DA_FIELD(Record, "ConnectionNote", code),
                                 DA_FIELD(Record, "up_direction", up),
                                 DA_FIELD(Record, "up_angle1", angle1),
                                 DA_FIELD(Record, "up_angle2", angle2),
                                 DA_FIELD(Record, "PositionType", positionType),
                                 DA_FIELD(Record, "DetailType", detailType),
                                 DA_FIELD(Record, "DefinitionPoint", definitionPoint),
                                 DA_FIELD(Record, "SeamDefinitionPoint", seamDefinitionPoint),
                                 DA_FIELD(Record, "AllowMultipleInstancesCheckbutton", allowsMultiple),
                                 DA_FIELD(Record, "ExactPositionsCheckButton", exactPositions),
                                 {}};

// Gives 0 for an attribute that is unset or holds another type, so callers can use the result as a
// switch. The value is kept in a local because get_if returns a pointer into it.
int integerOf(const db_component_fields_s& component, const char* name) {
    const model::store::Value_t value = component.attributes.Get(name);
    const auto* number = std::get_if<int32_t>(&value);
    return number && *number != AttributeBlock_c::UnsetInteger ? *number : 0;
}

// Like integerOf, for lengths: an unset offset reads as 0, not as the marker for unset.
double offsetOf(const db_component_fields_s& component, const char* name) {
    const model::store::Value_t value = component.attributes.Get(name);
    const auto* offset = std::get_if<double>(&value);
    return offset && *offset != AttributeBlock_c::UnsetDouble ? *offset : 0;
}

// The order of the tests matters: two points make a seam even if a secondary is a part. Otherwise
// one part among the secondaries makes a connection, and without one, or with no secondaries, it
// is a detail.
int typeOf(const db_component_fields_s& component) {
    const auto isPart = [](int id) { return models().dbGetObjectType(id) == DB_PART; };
    if (component.points.size() == 2) return CustomSeam;
    return std::ranges::any_of(component.secondaries, isPart) ? CustomConnection : CustomDetail;
}

class diaCustomComponentSettings_ci : public diaCommonDialog_ci {
public:
    diaCustomComponentSettings_ci(const DString_c& name, const DString_c& definition) : diaCommonDialog_ci(name, definition) {
        // If neither kind of record can be read, the dialog appears with default values and OK is
        // refused through isRead.
        if (Read()) Show();
        Display(&record);
        if (isRead) customSettingsLayOut(record.type, record.exactPositions);
        // The fields are read back before the copy is taken, so shown holds the values as the
        // fields return them. A difference that comes from showing a number in a field is then not
        // taken for a change by the user.
        diaFieldGetValues();
        shown = record;
    }

    bool OnCommand(const DString_c& command) override {
        if (command == "COMMAND_OK") return isRead && Write();
        // Nothing is changed for these two; the answer just tells whether the type is a
        // connection.
        if (command == "COMMAND_ENABLEALLOWMULTIPLE" || command == "COMMAND_DISABLEALLOWMULTIPLE")
            return isRead && record.type == CustomConnection;
        const bool isExact = command == "COMMAND_ENABLEEXACTPOSITIONS";
        return (isExact || command == "COMMAND_DISABLEEXACTPOSITIONS") && isRead && customSettingsExactPositions(record.type, isExact);
    }

private:
    // Valid after Read() has set the type. The cast gives both branches the common base type, so
    // that a reference to the member comes back.
    db_component_fields_s& Component() { return record.type == CustomPart ? static_cast<db_component_fields_s&>(part) : joint; }

    // Tries the joint record first and the part record second; the one that can be read settles
    // the type. Write() calls it again, so it sets the type in the dialog record but leaves the
    // values entered by the user.
    bool Read() {
        const int edited = jointGetEditedCustomComponentId();
        isRead = models().ReadObjectRecord(edited, DB_JOINT, joint);
        if (isRead) {
            record.type = typeOf(joint);
            return true;
        }
        record.type = CustomPart;
        return isRead = models().ReadObjectRecord(edited, DB_MACRO, part);
    }

    void Show() {
        const db_component_fields_s& component = Component();
        tools::CopyUtf8(record.description, component.description);
        tools::CopyUtf8(record.code, component.code);
        jointUpDirection_s up = joint_up_direction(component.up);
        // The stored vector can't tell an automatic direction from a chosen one that happens to be
        // equal, so the attribute overrides the code derived from the vector.
        if (integerOf(component, "zdir_auto")) up.code = up.Automatic;
        record.up = up.code;
        record.angle1 = up.angle1;
        record.angle2 = up.angle2;
        record.positionType = component.positionType;
        record.detailType = component.detailType;
        // A negative index becomes 0, the first place. Both fields get the value, and Write()
        // later takes the one that belongs to the type.
        record.definitionPoint = record.seamDefinitionPoint = std::max(component.positionIndex, 0);
        record.allowsMultiple = integerOf(component, "ALLOW_MULTIPLE");
        // For a part this setting is not an attribute of the record but is asked from the model.
        record.exactPositions = record.type == CustomPart ? model::objects::IsPlacedByBox(jointGetEditedCustomComponentId())
                                                          : integerOf(component, "exact_positions");
    }

    bool Write() {
        constexpr int positionCodes[] = {4, 0, 1, 2, 3, 5, 6, 7, 8, 9, 10, 11};
        // The order is needed: the fields go into the dialog record first, then the model record
        // is fetched anew, and the entered values are laid over it below.
        if (!diaFieldGetValues() || !Read()) return false;  // the editor may have changed the component meanwhile
        // Of the values in the dialog, a part's own record takes the description alone.
        if (record.type == CustomPart) {
            part.description = record.description;
        } else {
            // The header is filled from this list as a whole, so the name and offsets, which can't
            // be edited here, are passed on from the record just read. Left out, they would arrive
            // as defaults.
            joint_init_custom_header(&joint,
                                     {.name = joint.name,
                                      .code = record.code,
                                      .description = record.description,
                                      .detailType = record.detailType,
                                      .positionType = record.positionType,
                                      .positionIndex = record.type == CustomSeam ? record.seamDefinitionPoint : record.definitionPoint,
                                      .allowsMultiple = record.allowsMultiple,
                                      .exactPositions = record.exactPositions,
                                      .verticalOffset = offsetOf(joint, "vertical_offset"),  // its own dialog has them
                                      .horizontalOffset = offsetOf(joint, "horizontal_offset")},
                                     positionCodes);
            const jointUpDirection_s up{record.up, record.angle1, record.angle2};
            // If the code and angles give no direction, the joint keeps the one it has.
            if (const std::optional<Vector_c> direction = joint_up_vector(up)) joint.up = *direction;
            joint.attributes.Set("zdir_auto", int(up.code == up.Automatic));
        }
        // With nothing changed, OK succeeds here without marking the component as modified and
        // without writing to the model.
        if (std::memcmp(&shown, &record, sizeof record) == 0) return true;
        jointSetCustomComponentModified();
        const bool isStored = record.type == CustomPart ? models().db_update_Interface(part) : models().db_update_Interface(joint);
        // Placement by the box is stored apart from the part's record, so it needs its own call,
        // made when the setting differs from the one first shown.
        if (record.type == CustomPart && record.exactPositions != shown.exactPositions)
            model::objects::PlaceByBox(part.id, record.exactPositions);
        models().CommitChanges();
        return isStored;
    }

    Record record, shown;  // the kit writes into the first one as soon as something is typed
    db_joint_c_tag joint;
    db_macro_c_tag part;
    bool isRead = false;
};

}  // namespace

DA_RECORD(dia_custom_component_settings_dialog_t);
DA_DIALOG(diaCustomComponentSettings, fields);
DIA_FACTORY(diaCustomComponentSettings_ci);

bool diaDisplayCustomComponentSettingsDialog() {
    // An id of 0 means that no component is being edited, and the dialog is not shown.
    return jointGetEditedCustomComponentId() && diaShowDialogByName("diaCustomComponentSettings");
}

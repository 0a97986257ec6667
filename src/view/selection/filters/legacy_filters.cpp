/*
 * Translates three older forms of filter into rows: the select filter record, the bytes of a
 * drawing view and the record of a model view. The bytes are first copied into a select filter
 * record, so both go through sel_rules_from_select_record; a model view is matched against a table
 * of bits instead. On either path a criterion gives a row only when its switch is on, and
 * sel_add_filter_row makes that row. It leaves the joint empty, which counts as "and".
 */
#include "view/selection/filters/legacy_filters.h"

#include <algorithm>
#include <cstring>

#include "base/attributes/attribute_resources.h"
#include "corpa/model/callbacks.h"
#include "view/selection/filter_records.h"

namespace {

using Record = dia_select_filter_dialog_t;

// Made from the same list as the struct, so that the two cannot drift apart. The member head is
// not among these fields.
constexpr gr_resource_field_t recordFields[] = {
#define WORD(name) GR_FIELD(Record, name),
#define TEXT(name, size) GR_FIELD(Record, name),
#include "view/selection/filters/legacy_fields.inc"
#undef WORD
#undef TEXT
};

// Adds nothing without a property, as for a user attribute that is switched on but has no name.
// Spaces before the value are dropped, so " B1" becomes "B1"; a value of nothing but spaces
// becomes empty.
void sel_add_filter_row(ObjectGroupRules_t& rows, const char* category, const std::string& property, const std::string& label,
                        bool isNegated, std::string_view value) {
    if (property.empty()) return;
    value.remove_prefix(std::min(value.find_first_not_of(' '), value.size()));
    rows.push_back({.category = category,
                    .property = property,
                    .propertyText = label,
                    .condition = isNegated ? "!=" : "==",
                    .conditionText = isNegated ? "albl_DoesNotEqual" : "albl_Equals",
                    .value = std::string(value)});
}

std::string textOf(int value) { return std::to_string(value); }
template <size_t size>
std::string textOf(const char (&text)[size]) {
    // A field filled to its last byte has no end mark, so the length is bounded by the array.
    return {text, strnlen(text, size)};
}

class DrawingViewReader_c {  // fields that follow each other from an offset on
public:
    explicit DrawingViewReader_c(std::span<const std::byte> bytes) : bytes(bytes) {}

    // Each field is read where the one before it ended: two numbers read from 0 on take bytes 0 to
    // 3 and 4 to 7. The caller must have checked the size of the record beforehand.
    template <class... Field>
    void operator()(size_t at, Field&... fields) const {
        ((Read(at, fields), at += sizeof fields), ...);
    }

private:
    void Read(size_t at, int& word) const {
        // The lowest byte comes first, whatever the machine: 2c 01 00 00 gives 0x12c, which is
        // 300.
        uint32_t value = 0;
        for (int i = 3; i >= 0; --i) value = value << 8 | uint32_t(bytes[at + i]);
        word = int(value);
    }
    template <size_t size>
    void Read(size_t at, char (&text)[size]) const {
        // The last byte of the field is left as it was, which is zero in a fresh record, so the
        // text has an end even when the stored one fills its place.
        std::memcpy(text, &bytes[at], size - 1);
    }

    std::span<const std::byte> bytes;
};

// The offsets belong to the stored form, not to the struct, and the jumps between calls step over
// bytes that are not used here. The sizes come from the struct, so a text made longer there would
// shift the fields read after it in the same call. The switches lot_enable and asspos_enable are
// not read: they stay zero and give no rows.
Record recordOfDrawingView(const DrawingViewReader_c& read) {
    Record r{};
    read(8, r.posno_enable);
    read(16, r.partname_enable, r.profile_enable, r.sysno_enable, r.groupno_enable, r.idno_enable, r.finalposno_enable, r.material_enable,
         r.boltsize_enable, r.bolttype_enable, r.finalpartposno_enable, r.user_attribute1_enable, r.user_attribute2_enable,
         r.user_attribute3_enable, r.user_attribute4_enable, r.finish_enable, r.primarypart_enable, r.jointtype_enable, r.jointcode_enable,
         r.jointnumber_enable, r.boltwshop_enable, r.weldnumber_enable, r.not_posno_enable);
    // Twenty-one words of four bytes from 108 on end at 192, where the next call starts.
    read(108, r.not_partname_enable, r.not_profile_enable, r.not_sysno_enable, r.not_groupno_enable, r.not_idno_enable,
         r.not_finalposno_enable, r.not_material_enable, r.not_boltsize_enable, r.not_bolttype_enable, r.not_finalpartposno_enable,
         r.not_user_attribute1_enable, r.not_user_attribute2_enable, r.not_user_attribute3_enable, r.not_user_attribute4_enable,
         r.not_finish_enable, r.not_primarypart_enable, r.not_jointtype_enable, r.not_jointcode_enable, r.not_jointnumber_enable,
         r.not_boltwshop_enable, r.not_weldnumber_enable);
    read(192, r.RebarNameEnable, r.RebarClassEnable, r.RebarSizeEnable, r.RebarMaterialEnable, r.NotRebarName, r.NotRebarClass,
         r.NotRebarSize, r.NotRebarMaterial);  // the fields of components that follow give no rows
    read(272, r.LoadGroupsEnable, r.LoadTypesEnable, r.NotLoadGroups, r.NotLoadTypes, r.primarypart, r.boltwshop, r.posno);
    read(460, r.partname, r.profile, r.sysno, r.groupno, r.idno, r.finalposno, r.material, r.boltsize, r.bolttype, r.finalpartposno);
    read(1280, r.user_attribute_menu1, r.user_attribute_menu2, r.user_attribute_menu3, r.user_attribute_menu4, r.user_attribute1,
         r.user_attribute2, r.user_attribute3, r.user_attribute4, r.RebarName, r.RebarClass, r.RebarSize, r.RebarMaterial);
    read(3166, r.LoadGroups, r.LoadTypes, r.finish, r.jointtype, r.jointcode, r.jointnumber, r.weldnumber);
    return r;
}

struct ViewCriterion_s {
    unsigned bit;
    const char *category, *property = nullptr, *label = nullptr;  // without a property: a user attribute
};
// Rows come out in this order, not in that of the bits. The four lines without a property take its
// name from the record.
constexpr ViewCriterion_s viewCriteria[] = {
    {0x10, "co_part", "proNAME", "albl_Name"},
    {0x200, "co_part", "proCLASS", "albl_Class"},
    {0x20, "co_part", "proPROFILE", "albl_Profile"},
    {0x40, "co_part", "proMATERIAL", "albl_Material"},
    {0x80, "co_component", "proSTRIPPED_NAME", "albl_Name"},
    {0x800, "co_bolt", "proSIZE", "albl_Size"},
    {0x1000, "co_bolt", "proSTANDARD", "albl_Bolt_standard"},
    {0x20000, "CoRebar.Group", "proNAME", "albl_Name"},
    {0x40000, "CoRebar.Group", "proCLASS", "albl_Class"},
    {0x80000, "CoRebar.Group", "proSIZE", "albl_Size"},
    {0x100000, "CoRebar.Group", "proMATERIAL", "albl_Material"},
    {0x8000000, "loadm_pointload", "LGROUP.NAME", "albl_Load_group"},
    {0x10000000, "loadm_pointload", "TypeName", "albl_Load_type"},
    {0x2000, "co_object"},
    {0x4000, "co_object"},
    {0x8000, "co_object"},
    {0x10000, "co_object"},
    {0x400, "co_object", "proId", "albl_Id_number"},
    {0x100, "co_object", "proPHASE", "albl_Phase"},
    {0x1, "co_part", "proPartSeries", "albl_Numbering_series"},
    {0x8, "co_part", "proNUMBERING_POSITION", "albl_Position_number"},
    {0x2, "co_assembly", "proAssemblySeries", "albl_Assembly_serie"},
    {0x4, "co_assembly", "proASSEMBLY_POSITION", "albl_Assembly_position"},
};

}  // namespace

gr_resource_t selSelectFilterLayout() { return {"dia_select_filter_dialog_t", recordFields}; }

ObjectGroupRules_t sel_rules_from_select_record(const Record& r, bool outsideComponents, bool inComponents) {
    ObjectGroupRules_t rows;
    const auto add = [&](bool isOn, const char* category, const std::string& property, const std::string& label, bool isNegated,
                         const auto& value) {
        if (isOn) sel_add_filter_row(rows, category, property, label, isNegated, textOf(value));
    };
    // The name in the record serves both as property and as label.
    const auto addAttribute = [&](bool isOn, const auto& name, bool isNegated, const auto& value) {
        add(isOn, "co_object", textOf(name), textOf(name), isNegated, value);
    };
    add(r.partname_enable, "co_part", "proNAME", "albl_Name", r.not_partname_enable, r.partname);
    add(r.groupno_enable, "co_part", "proCLASS", "albl_Class", r.not_groupno_enable, r.groupno);
    add(r.profile_enable, "co_part", "proPROFILE", "albl_Profile", r.not_profile_enable, r.profile);
    add(r.material_enable, "co_part", "proMATERIAL", "albl_Material", r.not_material_enable, r.material);
    add(r.finish_enable, "co_part", "proFinish", "albl_Finish", r.not_finish_enable, r.finish);
    add(r.primarypart_enable, "co_part", "proPrimaryPart", "albl_Primary_part", r.not_primarypart_enable, r.primarypart);

    add(r.jointtype_enable, "co_component", "proSTRIPPED_NAME", "albl_Name", r.not_jointtype_enable, r.jointtype);
    add(r.jointcode_enable, "co_component", "proComponentCode", "albl_Joint_code", r.not_jointcode_enable, r.jointcode);
    add(r.jointnumber_enable, "co_component", "proComponentRunningNumber", "albl_Run_numbering", r.not_jointnumber_enable, r.jointnumber);

    add(r.boltsize_enable, "co_bolt", "proSIZE", "albl_Size", r.not_boltsize_enable, r.boltsize);
    // Bolts and welds share this switch, its negation and its value, so one criterion gives two
    // rows. The same holds for type and workshop below.
    add(r.boltsize_enable, "co_weld", "proSIZE", "albl_Size", r.not_boltsize_enable, r.boltsize);
    add(r.bolttype_enable, "co_bolt", "proSTANDARD", "albl_Standard", r.not_bolttype_enable, r.bolttype);
    add(r.bolttype_enable, "co_weld", "proTYPE", "albl_Type_above_line", r.not_bolttype_enable, r.bolttype);
    add(r.boltwshop_enable, "co_bolt", "proBOLT_TYPE", "albl_Site__workshop", r.not_boltwshop_enable, r.boltwshop);
    add(r.boltwshop_enable, "co_weld", "proBOLT_TYPE", "albl_Site__workshop", r.not_boltwshop_enable, r.boltwshop);
    add(r.weldnumber_enable, "co_weld", "proNUMBER", "albl_Size_above_line", r.not_weldnumber_enable, r.weldnumber);

    add(r.RebarNameEnable, "CoRebar.Group", "proNAME", "albl_Name", r.NotRebarName, r.RebarName);
    add(r.RebarClassEnable, "CoRebar.Group", "proCLASS", "albl_Class", r.NotRebarClass, r.RebarClass);
    add(r.RebarSizeEnable, "CoRebar.Group", "proREBAR_SIZE", "albl_Size", r.NotRebarSize, r.RebarSize);
    add(r.RebarMaterialEnable, "CoRebar.Group", "proMATERIAL", "albl_Material", r.NotRebarMaterial, r.RebarMaterial);

    add(r.LoadGroupsEnable, "loadm_pointload", "LGROUP.NAME", "albl_Load_group", r.NotLoadGroups, r.LoadGroups);
    add(r.LoadTypesEnable, "loadm_pointload", "TypeName", "albl_Load_type", r.NotLoadTypes, r.LoadTypes);

    addAttribute(r.user_attribute1_enable, r.user_attribute_menu1, r.not_user_attribute1_enable, r.user_attribute1);
    addAttribute(r.user_attribute2_enable, r.user_attribute_menu2, r.not_user_attribute2_enable, r.user_attribute2);
    addAttribute(r.user_attribute3_enable, r.user_attribute_menu3, r.not_user_attribute3_enable, r.user_attribute3);
    addAttribute(r.user_attribute4_enable, r.user_attribute_menu4, r.not_user_attribute4_enable, r.user_attribute4);

    // The names of these fields are easily mixed up: posno is the series of the part and
    // finalpartposno its position, while asspos is the series of the assembly and finalposno its
    // position.
    add(r.posno_enable, "co_part", "proPartSeries", "albl_SerieWithoutDash", r.not_posno_enable, r.posno);
    add(r.finalpartposno_enable, "co_part", "proNUMBERING_POSITION", "albl_Position_number", r.not_finalpartposno_enable, r.finalpartposno);
    add(r.asspos_enable, "co_assembly", "proAssemblySeries", "albl_SerieWithoutDash", r.not_asspos_enable, r.asspos);
    add(r.finalposno_enable, "co_assembly", "proASSEMBLY_POSITION", "albl_Position_number", r.not_finalposno_enable, r.finalposno);
    add(r.sysno_enable, "co_object", "proPHASE", "albl_Phase_number", r.not_sysno_enable, r.sysno);
    add(r.idno_enable, "co_object", "proId", "albl_Id_number", r.not_idno_enable, r.idno);
    add(r.lot_enable, "co_object", "proLOT", "albl_Lot", r.not_lot_enable, r.lot);
    // Here a row comes from a switch that is off: without objects outside components
    // proIsComponent must be 1, and without those in components it must be 0. With both off the
    // two rows contradict each other; with the default arguments neither is added.
    add(!outsideComponents, "co_object", "proIsComponent", "albl_Is_component", false, 1);
    add(!inComponents, "co_object", "proIsComponent", "albl_Is_component", false, 0);
    return rows;
}

bool sel_filter_from_select_record(selFilter_c& filter, const Record& record) {
    return filter.SetRows(sel_rules_from_select_record(record));
}

bool sel_filter_from_drawing_view_record(selDrawingFilter_c& filter, std::span<const std::byte> record) {
    // The reader does not check its offsets, so a short record is refused before anything is read,
    // and the filter stays as it was.
    if (record.size() < 4088) return false;
    const DrawingViewReader_c read(record);
    int outsideComponents = 0, inComponents = 0;
    read(0, outsideComponents, inComponents);
    return filter.SetRows(sel_rules_from_select_record(recordOfDrawingView(read), outsideComponents, inComponents)) &&
           filter.SetFirstOption(outsideComponents) && filter.SetSecondOption(inComponents);
}

std::unique_ptr<selDrawingFilter_c> sel_create_drawing_filter_from_record(std::span<const std::byte> record) {
    auto filter = sel_create_drawing_filter();
    // The answer is not needed: a record that is too short leaves the new filter without rows, and
    // such a filter passes everything.
    sel_filter_from_drawing_view_record(*filter, record);
    return filter;
}

ObjectGroupRules_t sel_rules_from_model_view_record(const model::LegacyViewFilter_s& record) {
    ObjectGroupRules_t rows;
    if (!selt_filter_record_restricts(record)) return rows;
    // With enabled at 0x210 the bits 0x10 and 0x200 are set, which gives one row for the name of
    // parts and one for their class.
    for (const auto& [bit, category, property, label] : viewCriteria) {
        if (!(record.enabled & bit)) continue;
        // The call of at would throw for a bit without an entry, so a missing name or value
        // becomes the empty text. A criterion without a value still gives a row, but a user
        // attribute without a name gives none.
        const std::string attribute = record.attributes.contains(bit) ? record.attributes.at(bit) : "";
        sel_add_filter_row(rows, category, property ? property : attribute, label ? label : attribute, record.negated & bit,
                           record.values.contains(bit) ? record.values.at(bit) : "");
    }
    return rows;
}

bool sel_view_filter_text_from_model_record(const model::LegacyViewFilter_s& record, std::string& rules) {
    // Without rows the text is empty, and SetRowsFromText answers false to that.
    rules = sel_rules_to_text(sel_rules_from_model_view_record(record));
    return true;
}

#include "drawings/properties/stored_attributes.h"

#include <charconv>
#include <cstring>
#include <memory>
#include <string_view>

#include "drawings/attributes/attribute_dialog_table.h"
#include "drawings/attributes/drawing_settings.h"
#include "drawings/properties/attribute_records.h"
#include "drawings/properties/dimension_sets.h"
#include "drawings/properties/field_transfer.h"
#include "drawings/properties/mark_sets.h"
#include "fundora/pending_call.h"
#include "plana/classes/dimensions.h"
#include "plana/records/graphics.h"
#include "plana/records/objects.h"

namespace {

// The stored set of the dialog, and what the file says differently; null: there is no such file.
template <class Set>
std::unique_ptr<Set> setOf(const char* dialog, const std::string& file) {
    auto set = std::make_unique<Set>();
    const gr_attr_dialog_t* row = FindAttributeDialog(dialog);
    if (!row) return nullptr;
    std::memcpy(static_cast<void*>(set.get()), row->pStoredAttributes, sizeof(Set));
    return file.empty() || LoadAttributeFileInto(dialog, set.get(), file.c_str()) ? std::move(set) : nullptr;
}

bool fill(drDimension_s& dimension, int, const std::string& file) {
    const auto set = setOf<gr_dim_at_t>("dim_dial", file);
    if (set) gr_dim_to_dimension(*set, dimension, nullptr, false);
    return set != nullptr;
}

template <class Set>
bool fillText(drText_s& text, const char* dialog, const std::string& file) {
    const auto set = setOf<Set>(dialog, file);
    if (!set) return false;
    const int type = text.text_type;  // in the set this is the kind of text, which the command knows
    gr_values_to_library(*set, text);
    text.text_type = type;
    text.font = {set->font_name, set->text_colour, set->height};
    text.arrow.type = set->arrow_type;
    text.arrow.height = set->arrow_height;
    text.arrow.width = set->arrow_width;
    gr_placing_to_library(set->txpl, text.placing);
    if constexpr (requires { set->LevelMarkPrecision; }) text.precision = set->LevelMarkPrecision;

    text.text = set->text_io;
    const size_t at = text.text.rfind('@');  // "library@number"
    if (std::string_view(dialog) != "symbol_dial" || at == std::string::npos) return true;
    std::from_chars(text.text.data() + at + 1, text.text.data() + text.text.size(), text.symbol);
    text.text.resize(at);
    return true;
}

bool fill(drText_s& text, int category, const std::string& file) {
    switch (category) {
        case 0: return fillText<gr_text_at_t>(text, "text_dial", file);
        case 1: return fillText<gr_text_at_t>(text, "level_dial", file);
        case 2: return fillText<gr_revision_at_t>(text, "revision_dial", file);
        case 3: return fillText<gr_text_at_t>(text, "symbol_dial", file);
        default: return pendingCall("gr_stored_attributes_to_record of notes"), false;
    }
}

template <class Set>
bool fillShape(drGraphic_s& graphic, const char* dialog, const std::string& file) {
    const auto set = setOf<Set>(dialog, file);
    if (!set) return false;
    gr_values_to_library(*set, graphic);
    if constexpr (requires { set->hatch_name; })
        gr_values_to_library(*set, graphic.hatch);
    else
        graphic.arrow = {set->arrow, set->arrow_type, set->arrow_height, set->arrow_width};
    return true;
}

bool fill(drGraphic_s& graphic, int shape, const std::string& file) {
    switch (shape) {
        case 1: return fillShape<gr_go_line_at_t>(graphic, "go_line_dial", file);
        case 2: return fillShape<gr_go_circle_at_t>(graphic, "go_circle_dial", file);
        case 3: return fillShape<gr_go_rectangle_at_t>(graphic, "go_rectangle_dial", file);
        case 4:
        case 11: return fillShape<gr_go_polygon_at_t>(graphic, "go_polygon_dial", file);
        case 5: return fillShape<gr_go_polyline_at_t>(graphic, "go_polyline_dial", file);
        case 6: return fillShape<gr_go_arc_at_t>(graphic, "go_arc_dial", file);
        default: return pendingCall("gr_stored_attributes_to_record of embedded objects"), false;
    }
}

}  // namespace

int gr_stored_attributes_to_record(int, int kind, const std::string& file, model::store::Record_s& record) {
    if (auto* dimension = dynamic_cast<drDimension_s*>(&record)) return fill(*dimension, kind, file);
    if (auto* text = dynamic_cast<drText_s*>(&record)) return fill(*text, kind, file);
    if (auto* graphic = dynamic_cast<drGraphic_s*>(&record)) return fill(*graphic, kind, file);
    return pendingCall("gr_stored_attributes_to_record"), 0;
}

int gr_dimension_file_to_dimension(const std::string& file, drDimensionBase_c& dimension, grclaDimensionSetBase_c* owner) {
    const auto set = file.empty() ? nullptr : setOf<gr_dim_at_t>("dim_dial", file);
    if (set) gr_dim_to_dimension(*set, dimension.Dimension(), owner, false);
    return set != nullptr;
}

// What views, and the objects in them, take from the settings of the drawing.

#include <algorithm>

#include "corpa/model/model.h"
#include "corpa/records/connectors.h"
#include "plana/cast_units.h"
#include "plana/making/making.h"
#include "plana/making/settings.h"
#include "plana/state.h"
#include "plana/text_store.h"
#include "plana/view_filters.h"

namespace drawings {

namespace {

// Chooses a block of the view's settings by part.kind and hands it on field by field. Kinds with a
// block of their own return from within the switch; kinds it doesn't list leave it for the general
// part settings below, which end with the switches for centre and reference lines. The kind and
// the neighbour mark must be set before the call, as partIn does, since both decide which block is
// read.
void takeViewSettings(drPart_s& part, const drView_s& view) {
    const drParts_s& s = isNeighbour(part) ? view.neighbours.value : view.parts.value;
    switch (part.kind) {
        case GR_K_BOLT:
            // Bolts of a neighbour find their four values among the part settings in s, while the
            // other bolts read view.bolts.
            if (part.neighbour) {
                part.draw_as.Take(s.BoltDrawAs);
                part.sym_hole.Take(s.bolt_hole);
                part.sym_axis.Take(s.bolt_axis);
                part.line_colour.Take(s.bolt_colour);
                return;
            }
            part.draw_as.Take(view.bolts.value.draw_as);
            part.sym_hole.Take(view.bolts.value.sym_hole);
            part.sym_axis.Take(view.bolts.value.sym_axis);
            part.line_colour.Take(view.bolts.value.line_colour);
            return;
        case GR_K_SURFACING: {
            const drSurfacing_s& t = view.surfacing.value;
            part.draw_as.Take(t.draw_as);
            part.draw_hidden.Take(t.draw_hidden);
            part.draw_own.Take(t.draw_own);
            part.visible_colour.Take(t.visible_colour);
            part.hidden_colour.Take(t.hidden_colour);
            part.visible_linetype.Take(t.visible_linetype);
            part.hidden_linetype.Take(t.hidden_linetype);
            part.switches.Take(static_cast<uint32_t>(t.show_pattern));
            return;
        }
        case GR_K_REBAR:
            part.bars.Take(isNeighbour(part) ? view.neighbour_bars.value : view.bars.value);
            part.mesh.Take(isNeighbour(part) ? view.neighbour_meshes.value : view.meshes.value);
            return;
        case GR_K_POUR_BREAK: {
            const drPourBreaks_s& b = view.pour_breaks.value;
            part.draw_hidden.Take(b.HiddenLines);
            part.visible_colour.Take(b.VisibleLineColor);
            part.hidden_colour.Take(b.HiddenLineColor);
            part.visible_linetype.Take(b.VisibleLineType);
            part.hidden_linetype.Take(b.HiddenLineType);
            return;
        }
        case GR_K_REFERENCE: {
            const drReference_s& r = view.references.value;
            part.draw_as.Take(r.draw_as);
            part.draw_hidden.Take(r.draw_hidden);
            part.visible_colour.Take(r.visible_colour);
            part.hidden_colour.Take(r.hidden_colour);
            part.visible_linetype.Take(r.visible_linetype);
            part.hidden_linetype.Take(r.hidden_linetype);
            return;
        }
        case GR_K_CHAMFER:
            part.visible_colour.Take(s.visible_colour);
            part.visible_linetype.Take(s.visible_linetype);
            return;
        case GR_K_WELD: part.weld.Take(view.welds.value); return;
        default: break;
    }
    part.draw_as.Take(s.draw_as);
    part.draw_hidden.Take(s.draw_hidden);
    part.draw_own.Take(s.draw_own);
    part.visible_colour.Take(s.visible_colour);
    part.hidden_colour.Take(s.hidden_colour);
    part.reference_colour.Take(s.reference_colour);
    part.visible_linetype.Take(s.visible_linetype);
    part.hidden_linetype.Take(s.hidden_linetype);
    part.reference_linetype.Take(s.reference_linetype);
    part.offset.Take(s.offset);
    part.hatch.Take(s.part);
    part.section_hatch.Take(s.section);
    part.presentation.Take(s.presentation);

    // The centre and reference lines of its class: beams, plates, polygon plates, each as main or secondary part
    model::Model_i* library = state().modelLibrary;
    // Without a library all three tests come out false, and the part is treated as a secondary
    // beam, index 1.
    const bool main = library && library->GetMainPart(library->GetAssemblyOf(part.model)) == part.model;
    const bool polygon = library && library->IsContourPlate(part.model), plate = library && library->IsPlate(part.model);
    // The classes lie in pairs, main part first: 0 and 1 for beams, 2 and 3 for plates, 4 and 5
    // for polygon plates. A secondary polygon plate gets 4 + 1 = 5. Polygon is asked first, so a
    // part that passes both plate tests lands in the last pair.
    const size_t index = (polygon ? 4u : plate ? 2u : 0u) + (main ? 0u : 1u);
    const uint32_t lines = s.classes.classes[index] & 5u, general = s.classes.classes[0];
    // Two sources are mixed: bits 1 and 4 come from the part's own class, the rest from class 0
    // whatever the part is, with bit 2 moved to 0x10. If class 0 holds 0xB and class 5 holds 4, a
    // secondary polygon plate gets 4 | 0x10 | 8 = 0x1C; bit 1 of class 0 is dropped.
    part.switches.Take(lines | (general & 2 ? 0x10u : 0u) | (general & (8u | 0x40u | 0x2000u | 0x4000u)));
}

}  // namespace

// Brings the settings of the drawing into one view. Parts don't read the drawing themselves:
// takeSettings for a part starts from a view, so this has to run before parts are made in it if
// they are to get the drawing's values.
void takeSettings(drView_s& view, const drDrawing_s& d) {
    view.parts.Take(d.parts);
    view.neighbours.Take(d.neighbours);
    view.surfacing.Take(d.surfacing);
    view.bars.Take(d.bars);
    view.neighbour_bars.Take(d.neighbour_bars);
    view.meshes.Take(d.meshes);
    view.neighbour_meshes.Take(d.neighbour_meshes);
    view.part_mark.Take(d.part_mark);
    view.neighbour_mark.Take(d.neighbour_mark);
    view.bolt_mark.Take(d.bolt_mark);
    view.connection_mark.Take(d.connection_mark);
    view.rebar_mark.Take(d.rebar_mark);
    view.neighbour_rebar_mark.Take(d.neighbour_rebar_mark);
    view.surfacing_mark.Take(d.surfacing_mark);
    view.weld_marks.Take(d.weld_marks);
    view.welds.Take(d.welds);
    view.bolts.Take(d.bolts);
    view.grid.Take(d.grid);
    view.references.Take(d.references);
    view.pour_breaks.Take(d.pour_breaks);
    // A detail is told by its placement bit and is asked for first, so it gets the label of
    // details even if its view_type is that of a section.
    view.label.Take(view.placement & DR_VIEW_DETAIL ? d.detail.label : view.view_type == GR_V_SECTION ? d.cut.label : d.views.label);
    // The two filters are decided separately; one for which followsFilter says no stays as the
    // view has it.
    if (followsFilter(view, false)) view.filter = d.filter;
    if (followsFilter(view, true)) view.neighbour_filter = d.neighbour_filter;
    // Must stay behind the Take calls: a text number taken from the drawing after this pass would
    // still be shared by both.
    visitTexts(view, [](int& text) { text = all().CopyText(text); });  // so that the drawing keeps its own when those of the view change
}

// These values are assigned outright, so whatever the view held before is lost. A main_scale of
// zero or less becomes 10.
void takeScope(drView_s& view, const drViews_s& s) {
    view.scale = s.main_scale > 0 ? s.main_scale : 10;
    view.np_extrema_size = s.np_extrema_size;
    // With 0 here shorten returns at once, so a 3D view is not shortened.
    view.cut_on = view.view_type == GR_V_3D ? 0 : s.ViewShorteningOn;
    view.cut_length = s.cut_length;
    view.cut_min_dist = s.cut_min_dist;
    view.cut_skew_parts = s.cut_skew_parts;
    view.elevation_datum = s.Elevation_datum_point;
    view.datum_switch = s.ElevationDatumSwitch;
    // The four bits are put together afresh, not added: other bits set in flags earlier are gone
    // afterwards.
    view.flags = (s.Unfolded ? DR_VIEW_UNFOLDED : 0u) | (s.Unwarped ? DR_VIEW_UNWARPED : 0u) | (s.Reflected ? DR_VIEW_REFLECTED : 0u) |
                 (s.HoleSymbol ? DR_VIEW_HOLE_SYMBOL : 0u);
}

// Lines, arrows and symbols go through Take; each tag decides by its own four take_ switches which
// groups of its values follow the settings. Tags are paired by index, so s needs at least as many
// as the mark.
void takeSettings(drSectionMark_s& mark, const drSectionSet_s& s) {
    mark.WidthOffset1.Take(s.WidthOffset1);
    mark.WidthOffset2.Take(s.WidthOffset2);
    mark.LengthOffset.Take(s.LengthOffset);
    mark.ArrowLength.Take(s.ArrowLength);
    mark.ArrowWidth.Take(s.ArrowWidth);
    mark.line_colour.Take(s.line_colour);
    mark.symbol_colour.Take(s.SectionMarkSymbolColor);
    mark.left.Take(s.left);
    mark.right.Take(s.right);
    for (size_t i = 0; i < mark.tags.size(); ++i) {
        drContent_s& own = mark.tags[i];
        const drContent_s& tag = s.tags[i];
        if (own.take_offsets) {
            own.HorizontalOffset = tag.HorizontalOffset;
            own.VerticalOffset = tag.VerticalOffset;
        }
        // The text itself is passed on, not its number, so that the mark doesn't point at the text
        // of the settings.
        if (own.take_content) own.content = all().StoreText(own.content, all().GetStoredText(tag.content));
        if (own.take_rotation) own.TextRotation = tag.TextRotation;
        if (own.take_flags) own.flags = tag.flags;
    }
}

// Settings are read from the view that viewFor returns for this kind and object, which need not be
// the one passed in. The kind and neighbour mark of the part choose the type it is asked for.
void takeSettings(drPart_s& part, const drView_s& view) {
    const OwnSettings_e type = part.kind == GR_K_BOLT        ? OWN_BOLT
                               : part.kind == GR_K_WELD      ? OWN_WELD
                               : part.kind == GR_K_SURFACING ? OWN_SURFACING
                               : part.kind == GR_K_REBAR     ? (isNeighbour(part) ? OWN_NEIGHBOUR_REBAR : OWN_REBAR)
                                                             : (isNeighbour(part) ? OWN_NEIGHBOUR : OWN_PART);
    drView_s own;
    takeViewSettings(part, viewFor(type, part.model, view, own));
    // Comes after takeViewSettings, which would otherwise write both values again. The test looks
    // at the view passed in, not at the one from viewFor.
    if (view.view_type == GR_V_3D && !view.part_id)  // of a whole building they would be a tangle
        for (drOwn<int32_t>* hidden : {&part.draw_hidden, &part.draw_own}) hidden->Take(0);
}

// An object without an assembly, or a model without library or assembly service, gives false. A
// nonzero assembly implies that the service exists, which is why the call of GetLevel at the end
// needs no test of its own.
bool isOfSubAssembly(const drView_s& view, int object) {
    model::AssemblyService_c* assemblies = state().modelLibrary ? state().modelLibrary->GetAssemblyService() : nullptr;
    const int assembly = assemblies ? state().modelLibrary->GetAssemblyOf(object) : 0;
    return assembly && assembly != view.part_id && object != view.part_id && assemblies->GetLevel(assembly) > 0;
}

// Bolts without a record, or a model without a library, count as holding the main part; otherwise
// one concrete part or one main part of its assembly among the bolted parts is enough.
bool doBoltsHoldMain(int bolts) {
    const auto* row = model().Get<db_bolt_s>(bolts);
    model::Model_i* library = state().modelLibrary;
    const auto isMain = [library](int part) {  // a corbel is cast with it
        return library->IsConcrete(part) || library->GetMainPart(library->GetAssemblyOf(part)) == part;
    };
    // The tests on row and library must come first, as any_of and isMain use both without asking.
    return !row || !library || std::ranges::any_of(row->parts, isMain);
}

// Builds the record of an object for this view in memory: first what it is, then how it looks.
// takeSettings comes last because it reads the kind, the model number and the neighbour mark.
drPart_s partIn(const drView_s& view, int object, bool neighbour) {
    drPart_s part;
    part.view = view.world;
    part.model = object;
    part.neighbour = neighbour;
    const int kind = all().GetModelObjectKind(object);
    part.kind = kind ? kind : static_cast<int>(GR_K_PART);
    if (part.kind == GR_K_WELD) part.type = GR_O_DRAWING_PART_WELD;
    // Looks up the record of the same object in another view; a view that has none for it counts
    // as no.
    const auto isAdditionalIn = [&](int id) {
        drPart_s there;
        return all().ReadPartRecord(object, state().current->ViewById(id)->world, there) && isAdditional(there);
    };
    // Only neighbours are looked up, and one view in which the object is additional suffices.
    if (neighbour && std::ranges::any_of(all().GetViews(), isAdditionalIn)) part.flags |= DR_PART_SHOWN_AS_CAST_UNIT;
    takeSettings(part, view);
    return part;
}

}  // namespace drawings

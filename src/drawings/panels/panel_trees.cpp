/*
 * Holds the trees of panels as constant tables and answers which of their rows are wanted at the
 * moment. A row carries its own number, the number of the row above it in the tree and the name of
 * the content it shows; the root has -1 above it. The dialog table ties a dialog to its definition
 * and one tree, and a caller walks it through the span. The rows themselves never change, so
 * whatever depends on the open drawing or on an option is decided for each row when the caller
 * asks.
 */
#include "drawings/panels/panel_trees.h"

#include <string_view>

#include "base/options/opt_options.h"
#include "plana/drawings.h"

namespace {

// One macro makes the three trees, so that they differ in nothing but the title of the root. The
// root and row 1 name the same content: selecting the root shows the titles, and a search by
// content alone meets the root first. A row added here appears in all three kinds of drawings.
#define DRAWING_NODES(name, title)                                                                                 \
    constexpr grPanelNode_s name[] = {                                                                             \
        {0, -1, title, "PanelContentTitles"},                                                                      \
        {1, 0, "albl_Titles", "PanelContentTitles"},                                                               \
        {2, 0, "albl_Layout", "PanelContentLayout", "gr_wdl_attrib", "gr_dl_get_menu", "dl_en", true},             \
        {3, 0, "albl_View_creation", "PanelContentViewCreation", "gr_dv_attrib", "gr_dv_get_menu", "dv_en", true}, \
        {4, 0, "albl_Section_view", "PanelContentSectionView", "gr_dc_attrib", "gr_dc_get_menu", "dc_en"},         \
        {5, 0, "albl_Detail_view", "PanelContentDetailView", "gr_detail_label_attrib", "", "DetailLabel_en"},      \
        {6, 0, "albl_Protection", "PanelContentProtection", "gr_dprot_attrib", "gr_dprot_get_menu", "dprot_en"},   \
        {7, 0, "albl_User_defined_attributes", "PanelContentUDA", "", "", "more_en"},                              \
    }
DRAWING_NODES(singlePartNodes, "albl_Single_drawing_prop");
DRAWING_NODES(assemblyNodes, "albl_Assembly_drawing_prop");
DRAWING_NODES(castUnitNodes, "albl_Cast_unit_drawing_prop");

// Rows 5 and 14 only group others and borrow the content of their first child, "PanelPartMark" and
// "PanelPart". The second number refers to the first number of another row, not to its place in
// the array: {7, 5, ...} hangs below "albl_Marks", which hangs below 0, the root.
constexpr grPanelNode_s viewNodes[] = {
    {0, -1, "albl_View_properties", "PanelAttributes"},
    {1, 0, "albl_Attributes", "PanelAttributes"},
    {2, 0, "albl_Dimensioning", "PanelDimensioning", "gr_view_dimensioning_attrib", "gr_view_dimensioning_get_menu", "ViewDimensioning_en",
     true},
    {3, 0, "albl_Filter", "PanelFilter", "", "gr_view_filter_get_menu", "filter_en"},
    {4, 0, "albl_Neighbor_part_filter", "PanelNeighborPartFilter", "", "gr_vnpfilter_get_menu", "np_filter_en"},
    {5, 0, "albl_Marks", "PanelPartMark"},
    {6, 5, "albl_Part_mark", "PanelPartMark", "gr_vpm_attrib", "gr_vpm_get_menu", "pmark_en"},
    {7, 5, "albl_Bolt_mark", "PanelBoltMark", "gr_vsm_attrib", "gr_vsm_get_menu", "smark_en"},
    {8, 5, "albl_n_part_mark", "PanelNeighborPartMark", "gr_vnpm_attrib", "gr_vnpm_get_menu", "npmark_en"},
    {9, 5, "albl_Surfacing_mark", "PanelSurfaceTreatmentMark", "gr_vsurfm_attrib", "gr_vsurfm_get_menu", "surf_mark_en"},
    {10, 5, "albl_Jointmark", "PanelConnectionMark", "gr_vjm_attrib", "gr_vjm_get_menu", "jmark_en"},
    {11, 5, "albl_Weld_mark", "PanelWeldMark", "gr_vwel_attrib", "gr_vwel_get_menu", "weld_en"},
    {12, 5, "albl_Reinforcement_mark", "PanelReinforcementMark", "gr_vrm_attrib", "gr_vrm_get_menu", "rebar_mark_en"},
    {13, 5, "albl_Neighbor_reinforcement_mark", "PanelNeighborReinforcementMark", "gr_vnrm_attrib", "gr_vnrm_get_menu",
     "NeighborRebarMark_en"},
    {14, 0, "albl_Objects", "PanelPart"},
    {15, 14, "albl_Part", "PanelPart", "gr_vp_attrib", "gr_vp_get_menu", "part_en"},
    {16, 14, "albl_Screw", "PanelBolt", "gr_ds_attrib", "gr_ds_get_menu", "screw_en"},
    {17, 14, "albl_Neighbourpart", "PanelNeighborPart", "gr_vnp_attrib", "gr_vnp_get_menu", "npart_en"},
    {18, 14, "albl_Surfacings", "PanelSurfaceTreatment", "gr_vsurfacing_attrib", "gr_vsurf_get_menu", "surf_en"},
    {19, 14, "albl_Weld", "PanelWeld", "gr_weld_attrib", "gr_weld_get_menu", "ViewWeld_en"},
    {20, 14, "albl_Reinforcement", "PanelReinforcement", "gr_vrebar_attrib", "gr_vrebar_get_menu", "rebars_en"},
    {21, 14, "albl_Reference_object", "PanelReferenceObject", "gr_vreference_object_attrib", "gr_reference_object_get_menu", "ref_en"},
    {22, 14, "albl_Grid", "PanelGrid", "gr_grid_attrib", "gr_grid_get_menu", "grid_en"},
    {23, 14, "albl_Pour_break", "PanelPourBreak", "grViewPourBreakAttrib", "gr_pour_break_get_menu", "PourBreaks_en"},
    {23, 14, "albl_Neighbor_reinforcing", "PanelNeighborReinforcement", "gr_vnrebar_attrib", "gr_vnrebar_get_menu", "NeighborRebar_en"},
};

// The spans point into the arrays above, which live as long as the program, so callers may keep
// them.
constexpr grPanelDialog_s dialogs[] = {
    {"cudraw_dial", "gr_cast_unit_new_draw_attrib_proto", castUnitNodes},
    {"adraw_dial", "gratAssemblyDrawingAttributes", assemblyNodes},
    {"wdraw_dial", "gratSinglePartDrawingAttributes", singlePartNodes},
    {"view_dial", "gratViewAttributes", viewNodes},
};

}  // namespace

std::span<const grPanelDialog_s> grPanelDialogs() { return dialogs; }

// The answer can change between two calls, because the open drawing and the option are both asked
// anew. Content that is named in neither test is wanted.
bool grIsPanelWanted(const grPanelNode_s& node) {
    enum EditorType_e { GENERAL = 1, MULTI = 4 };
    const std::string_view content = node.content;
    const int type = drawings::Drawings_i::Get()->GetOpenDrawingType();
    // Types 1 and 4 leave the dimensioning out; for type 2, say, the row stays. This returns at
    // once, so the option below plays no part for this content.
    if (content == "PanelDimensioning") return type != GENERAL && type != MULTI;
    return content != "PanelPourBreak" || optOptions_c::Get().GetBool("QZ_ENABLE_POUR_MANAGEMENT");
}

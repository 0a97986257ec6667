/*
 * Collects what the user should know about drawings while they are made, updated or printed, and
 * shows it in one go at the end. The grNote functions put lines into sets, one for each kind of
 * message, as long as at least one grDrawingNotesScope_c lives. Scopes may nest: they share the
 * sets, and the destructor of the outermost one logs and shows them. As sets, they drop a line
 * that is noted twice and give the rest in alphabetical order.
 */
#include "drawings/production/drawing_notes.h"

#include <algorithm>
#include <set>
#include <utility>
#include <vector>

#include "base/kit/dialog_kit_helpers.h"
#include "base/messages/message_dialogs.h"
#include "base/messages/short_list.h"
#include "fundora/log.h"
#include "fundora/text.h"
#include "plana/cut_off.h"
#include "plana/drawings.h"
#include "plana/lost_by_hand.h"
#include "plana/marks.h"
#include "plana/other_scale.h"
#include "plana/records/list_entry.h"
#include "plana/under_tables.h"

namespace {

// How many grDrawingNotesScope_c objects live. At 0, nothing is added to the sets below.
int scopes = 0;
std::set<std::string> missing;   // names of files
std::set<std::string> beyond;    // drawings with their views
std::set<std::string> covered;   // the same, by tables
std::set<std::string> cutOff;    // the same, with parts
std::set<std::string> left;      // the same, with parts that have gone to another storey
std::set<std::string> lost;      // the same, with what was there by hand
std::set<std::string> adrift;    // the same, with dimensions
std::set<std::string> bare;      // frozen drawings
std::set<std::string> unmarked;  // the same, without small marks
std::set<std::string> anchored;  // cast units
std::set<std::string> smaller;   // drawings with their scale
std::set<std::string> rescaled;  // drawings with the scale that they had and the one that they have

std::string titleOf(int drawing) {
    db_drawing_c_tag entry;
    drawings::Drawings_i& plana = *drawings::Drawings_i::Get();
    // Gives "[mark] name", or nothing if the entry can't be read.
    return plana.ReadDrawingEntry(drawing, entry) ? '[' + plana.GetDrawingMark(entry.key) + "] " + entry.name : std::string();
}

void noteViews(std::set<std::string>& notes, int drawing, const std::vector<std::string>& views) {
    const std::string title = views.empty() ? std::string() : titleOf(drawing);
    if (title.empty()) return;
    std::string names;  // where each has one
    // Views "A" and "B" give "title: A, B". If one of them has no name, the title stands alone, as
    // a list with gaps would mislead.
    for (const std::string& view : std::ranges::count(views, "") ? std::vector<std::string>() : views)
        names += (names.empty() ? ": " : ", ") + view;
    notes.insert(title + names);
}

}  // namespace

std::string grMissingLayout() {
    const std::unique_ptr<drDrawing_c> drawing = drawings::Drawings_i::Get()->GetDrawing();
    const std::string name = drawing ? drawing->GetLayout().layout : std::string();
    // A single space counts as no layout, just like an empty name, and so does the lack of a
    // drawing: none of these is reported as missing.
    const bool isThere =
        name.empty() || name == " " || !drawings::Drawings_i::Get()->FindAttributeFile(name + ".lay", nullptr, "r").empty();
    return isThere ? std::string() : name;
}

void grNoteMissingViewSettings(const std::string& file) {
    if (scopes && file != "standard") missing.insert(file + ".vi");  // that need not exist
}

void grNoteMissingLayout() {
    // The files are searched only within a scope, as the result would otherwise go nowhere.
    if (const std::string name = scopes ? grMissingLayout() : ""; !name.empty()) missing.insert(name + ".lay");
}

void grNoteViewsBeyondSheet(int drawing) {
    // The call that finds the views takes no drawing; the identifier serves only for the title. So
    // it has to be that of the drawing which is open or being made.
    if (scopes) noteViews(beyond, drawing, drawings::Drawings_i::Get()->GetViewsBeyondSheet());
}

void grNoteViewsUnderTables(int drawing) {
    if (scopes) noteViews(covered, drawing, drawings::ViewsUnderTables());
}

void grNotePartsCutOff(int drawing) {
    // Both Take calls run even without a scope; only the noting depends on it. A check of scopes
    // in front of the loop would skip them.
    for (auto& [notes, views] : {std::pair(&cutOff, drawings::TakePartsCutOff()), std::pair(&left, drawings::TakePartsOutOfReach())})
        for (const std::string& view : scopes ? views : std::vector<std::string>()) notes->insert(titleOf(drawing) + ", " + view);
}

void grNoteLostByHand(int drawing) {
    // As with the parts cut off, the Take call runs without a scope too. Each view gives up to two
    // lines: one for dimensions that are adrift, one that joins all that was lost.
    for (const drawings::LostByHand_s& view : drawings::TakeLostByHand()) {
        std::vector<std::string> things;
        const auto add = [&things](const char* label, const std::string& what) {
            things.push_back(tools::FormatText(diaGetLabelText(label), what.c_str()));
        };
        if (!view.dimensions.empty()) add("albl_lost_dimensions", msgShortList(view.dimensions));
        // Notes and shapes come as numbers and are left out at 0, while dimensions and texts are
        // listed by name.
        if (view.notes) add("albl_lost_notes", std::to_string(view.notes));
        if (!view.texts.empty()) add("albl_lost_texts", msgShortList(view.texts));
        if (view.shapes) add("albl_lost_shapes", std::to_string(view.shapes));
        const std::string place = titleOf(drawing) + (view.view.empty() ? "" : ", " + view.view) + ": ";
        if (scopes && !view.adrift.empty()) adrift.insert(place + msgShortList(view.adrift));
        std::string line = place;
        // Addresses are compared, not texts, so that only the first thing goes without a separator
        // even if a later one reads the same.
        for (const std::string& thing : things) line += (&thing == &things.front() ? "" : "; ") + thing;
        if (scopes && !things.empty()) lost.insert(line);
    }
}

void grNoteBareParts(int drawing) {
    if (scopes && drawings::HasBareParts(drawing)) bare.insert(titleOf(drawing));
}

void grNoteMarksLeftOut(int drawing, const std::vector<std::string>& before) {
    // If `before` holds "A" and now "A" and "B" lack marks, only "B" is noted. The caller has to
    // take `before` ahead of the change.
    for (const std::string& view : scopes ? drawings::ViewsWithoutSmallMarks() : std::vector<std::string>())
        if (!std::ranges::count(before, view)) unmarked.insert(titleOf(drawing) + ", " + view);
}

double grScaleOfMainView() {
    for (const int id : drawings::Drawings_i::Get()->GetViews())
        if (grclaView_c view; view.Select(id) && (view.GetKind() == GR_V_MODEL || view.GetKind() == GR_V_FRONT)) return view.GetScale();
    return 0;
}

void grNoteSmallerScale(int drawing, double wanted) {
    const double scale = grScaleOfMainView();
    // A larger number is a smaller scale: with 50 wanted, 75 is noted, while 50.02 stays below the
    // limit of 50.05 and passes as rounding. A drawing without a main view has 0 and is never
    // noted.
    if (scopes && wanted > 0 && scale > 1.001 * wanted)
        smaller.insert(titleOf(drawing) + ", " + drawings::Drawings_i::Get()->FormatScale(scale));
}

void grNoteOtherScale(int drawing) {
    // Fetched before the kind and the scope are looked at, so this happens for each drawing, also
    // for those that are not noted.
    const auto other = drawings::TakeOtherScale();
    const auto text = [](double scale) { return drawings::Drawings_i::Get()->FormatScale(scale); };
    const bool isReadByIt = drawings::Drawings_i::Get()->GetDrawingKind(drawing) == drawings::KIND_GENERAL;
    if (scopes && other && isReadByIt) rescaled.insert(titleOf(drawing) + ", " + text(other->before) + " → " + text(other->now));
}

void grNoteAnchorsLeftOut(const std::string& castUnit) {
    // The text goes in as the caller gives it, without a title being looked up.
    if (scopes) anchored.insert(castUnit);
}

grDrawingNotesScope_c::grDrawingNotesScope_c() { ++scopes; }

grDrawingNotesScope_c::~grDrawingNotesScope_c() {
    // An inner scope leaves its notes to the outer one, so the user isn't interrupted halfway.
    if (--scopes) return;
    const auto tell = [](std::set<std::string>& notes, const char* frame, const char* message, const char* logged, int kind = msgWarning) {
        std::string lines;
        // The set is emptied before its message appears, so the next scope starts with nothing.
        // Each note brings its own line break in front: "a" and "b" become two lines below the
        // heading.
        for (const std::string& note : std::exchange(notes, {})) lines += '\n' + note;
        if (lines.empty()) return;
        logPrintf(2, "%s%s\n", logged, lines.c_str());
        msgShowMessageDialogWithArgument(frame, "drawing", message, lines, kind);
    };
    tell(missing, "Missing drawing settings dialog", "settings_not_found",
         "Drawings were made with the usual layout or view properties, as these files were not found:");
    tell(beyond, "Views beyond the sheet dialog", "views_beyond_sheet", "These views reach beyond their sheet:");
    tell(covered, "Views under tables dialog", "views_under_tables", "Tables on the sheet cover parts of these views:");
    tell(cutOff, "Parts beyond their view dialog", "parts_cut_off", "These views cut off parts that have moved or grown:");
    tell(left, "Parts out of reach dialog", "parts_out_of_reach",
         "These parts have gone above, below or behind what these views show:", msgMessage);
    tell(lost, "Lost by hand dialog", "lost_by_hand", "These belonged to parts that are no longer there:", msgMessage);
    tell(adrift, "Dimensions adrift dialog", "dimensions_adrift",
         "These dimensions and level marks by hand begin where nothing is drawn, and tell something else now:");
    tell(bare, "Frozen drawings dialog", "frozen_updated",
         "These drawings are frozen: new parts in them have neither marks nor dimensions:", msgMessage);
    tell(unmarked, "Marks left out dialog", "marks_left_out",
         "Small parts have lost their marks in these views, as they would cover each other:", msgMessage);
    tell(smaller, "Smaller scale dialog", "scale_reduced", "Sheets have no room for the scale that was chosen:", msgMessage);
    tell(rescaled, "Other scale dialog", "other_scale", "These drawings have another scale since their update:", msgMessage);
    tell(anchored, "Anchors left out dialog", "anchors_left_out",
         "Steel is anchored to the sides of these, whose drawings don't show the anchors:", msgMessage);
}

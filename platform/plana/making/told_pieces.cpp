/*
 * Keeps in an attribute of a mark what the marked bars or assembly measured, and tells later
 * whether the model still gives the same. pieceOf chooses the measure: distances between points
 * for bars, sums over reference lines for parts. notePiece stores the numbers on one line and the
 * profile names on the lines after it, and isPieceOther reads them back and measures again. A
 * piece without sizes stands for nothing to compare.
 */
#include "plana/making/told_pieces.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "corpa/model/model.h"
#include "corpa/objects/bars.h"
#include "corpa/records/part.h"
#include "corpa/records/rebar.h"
#include "fundora/text.h"
#include "geometry/vector_math.h"
#include "plana/making/plan_levels.h"
#include "plana/state.h"

namespace drawings {

namespace {

constexpr char pieceName[] = "__piece";  // attribute of the mark

struct Piece_s {
    std::vector<double> sizes;
    std::string profiles;
};

// Of the first bar and the last one: their legs, and the ways across their bends, whichever end comes first
Piece_s bentAs(const db_rebar_s& record) {
    Piece_s piece;
    const auto add = [&piece](const reinforcement::Bar_s& bar) {
        // A straight bar of two points gives one size; with a third point there are two legs and
        // the way across the bend.
        for (const size_t apart : {1u, 2u, 3u})
            for (size_t i = apart; i < bar.points.size(); ++i)
                piece.sizes.push_back(geometry::Distance(bar.points[i - apart], bar.points[i]));
    };
    const model::objects::Bars_s all = model::objects::MakeBars(record);
    for (const std::vector<reinforcement::Bar_s>& bars : {all.longitudinal, all.cross})
        if (!bars.empty()) {
            add(bars.front());
            add(bars.back());
        }
    std::ranges::sort(piece.sizes);
    return piece;
}

// An assembly as it was drawn, without what its connections add: where its parts lie, told by sums that don't count how it stands
Piece_s builtAs(int object) {
    model::Model_i& library = *state().modelLibrary;
    // A part without an assembly is its own main part and the sole member of the loop below.
    const int assembly = library.GetAssemblyOf(object), main = assembly ? library.GetMainPart(assembly) : object;
    const std::vector<Vector_c> line = library.GetReferenceLine(main);
    if (line.size() < 2) return {};
    const Vector_c &a = line.front(), &b = line.back();
    double toStart = 0, toEnd = 0, squares = 0;
    std::set<std::string> profiles;
    for (const int id : assembly ? library.GetAssemblyService()->GetAssemblyObjectsAll(assembly) : Ids_t{object}) {
        const auto* const part = model().Get<db_part_s>(id);
        if (!part || model().Find(id)->father) continue;
        profiles.insert(part->profile);
        for (const Vector_c& p : library.GetReferenceLine(id)) {
            // Distances from the two ends of the main part stay the same when the whole assembly
            // is moved or turned. The squares tell what the plain sums miss: on a main part from 0
            // to 1000, points at 400 and 600 add 1000 to both sums, and so do points at 300 and
            // 700, but the squares add 520 and 580.
            toStart += geometry::Distance(a, p);
            toEnd += geometry::Distance(b, p);
            squares += geometry::Dot(p - a, p - a) / 1000;  // else a window that gets wider about its middle changes nothing
        }
    }
    Piece_s piece{{geometry::Distance(a, b), toStart, toEnd, squares}, {}};
    // The set puts the names in order and drops repeated ones, so the order in which the library
    // lists the parts has no effect.
    for (const std::string& profile : profiles) piece.profiles += profile + '\n';
    return piece;
}

Piece_s pieceOf(int mark) {
    constexpr int ofPart = 0;
    const auto* const of = state().current->store.Get<drMark_s>(mark);
    if (!of || !state().modelLibrary) return {};
    // Bars come first, so the conditions on kind and view below don't apply to their marks.
    if (const auto* const bars = model().Get<db_rebar_s>(of->model)) return bentAs(*bars);
    const drView_s* const view = state().current->View(of->view);
    const bool isToldElsewhere = !view || view->part_id || !sizeOfPadFooting(of->model, of->view).empty();  // at one of several equal ones
    return of->kind == ofPart && !isToldElsewhere && model().Get<db_part_s>(of->model) ? builtAs(of->model) : Piece_s();
}

Piece_s notedAt(int mark) {
    const auto* const row = state().current->store.Find(mark);
    const auto* const noted = row ? row->Attribute(pieceName) : nullptr;
    const auto* const text = noted ? std::get_if<std::string>(noted) : nullptr;
    Piece_s piece;
    if (!text) return piece;
    // A text without a line break is read as numbers alone; both uses of min keep substr within
    // the text.
    const size_t end = std::min(text->find('\n'), text->size());
    std::istringstream numbers(text->substr(0, end));
    for (double size = 0; numbers >> size;) piece.sizes.push_back(size);
    piece.profiles = text->substr(std::min(end + 1, text->size()));
    return piece;
}

bool areSame(const Piece_s& a, const Piece_s& b) {
    // Sums over many parts grow large, so above 50000 the tolerance grows with them: at 1000000 it
    // is 10, at 20000 still 0.5.
    const auto areNear = [](double one, double other) { return std::abs(one - other) < std::max(0.5, 1e-5 * std::abs(one)); };
    return a.profiles == b.profiles && std::ranges::equal(a.sizes, b.sizes, areNear);
}

}  // namespace

void notePiece(int mark) {
    const Piece_s now = pieceOf(mark);
    // An unchanged piece isn't written again, and one that can't be measured leaves the old note
    // as it was.
    if (now.sizes.empty() || areSame(now, notedAt(mark))) return;
    std::string text;
    for (const double size : now.sizes) text += tools::FormatText("%.1f ", size);
    state().current->store.SetAttribute(mark, pieceName, text + '\n' + now.profiles);
}

bool isPieceOther(int mark) {
    const Piece_s before = notedAt(mark);
    // If a piece was noted and pieceOf now gives none, as when the part is gone, it counts as
    // other.
    return !before.sizes.empty() && !areSame(before, pieceOf(mark));
}

}  // namespace drawings

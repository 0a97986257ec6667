#pragma once

// Room for marks in a plan, where lines run everywhere. For the library's own sources.

#include <cstdint>
#include <functional>
#include <optional>
#include <unordered_map>
#include <vector>

#include "plana/making/room.h"
#include "plana/records/objects.h"
#include "plana/records/view.h"

namespace drawings {

class PlanRoom_c {  // all on the paper of the view
public:
    PlanRoom_c(const drView_s&, const std::vector<Rect_s>& texts);  // the lines of its parts, grids, dimensions and sections
    PlanRoom_c(const drView_s&, const std::vector<int>& objects);   // the lines of these parts alone
    void Add(const Rect_s& text);
    void AddLeader(const Segment_s& line) {
        Add(line, &Cell_s::dimensions);
        leaders.push_back(line);
    }
    void AddPicture(int id, bool isOfDimension = false);  // the lines of an object of the drawing

    bool IsFree(const Rect_s&) const;
    bool MeetsText(const Vector_c& a, const Vector_c& b) const;
    // `words`: what a mark covers around its position, without the gaps between them
    bool CoversMuch(const Vector_c& at, const std::vector<Rect_s>& words) const;
    // `shape`: what the mark covers around its position.
    std::optional<Vector_c> Beside(int object, const Rect_s& shape, double margin, const Allowed_s&) const;  // so near that it needs no
                                                                                                             // leader line
    // The same where no room is: with lines between its words alone, or in a list with the marks that stand there, else over as few texts
    // and lines as possible. None: it has no body, or may not stand there. `margin`: between the rows.
    std::optional<Vector_c> Across(int object, const Rect_s& shape, const std::vector<Rect_s>& words, double margin,
                                   const Allowed_s&) const;
    std::optional<Vector_c> Around(const Vector_c& tip, const Rect_s& shape, double leader, const Allowed_s&) const;  // as findRoomAround
    std::optional<Vector_c> AroundOverFew(const Vector_c& tip, const Rect_s& shape, double leader, const Allowed_s&) const;  // lines

private:
    static constexpr double usualStep = 3;  // between the places that are tried along a part
    struct Cell_s {
        std::vector<Rect_s> texts;
        std::vector<Segment_s> lines, dimensions;  // nobody can read these, or the mark on them: leader lines, too
        std::vector<Segment_s> others;  // of the grid, sections, shapes, and what bears its mark: none beside them is read as theirs
    };
    void Add(const Segment_s&, std::vector<Segment_s> Cell_s::*kind = &Cell_s::lines);
    void AddPart(const drPart_s&);
    void AddBolts(int group);
    const std::vector<Segment_s>& EdgesOf(int part) const;
    std::vector<Segment_s> LegOf(int wall) const;  // to which its mark points; none: it lies askew, or is round
    template <class Function>
    void ForCells(const Rect_s&, Function) const;
    std::optional<Vector_c> Around(const Vector_c& tip, const Rect_s& shape, double leader, const Allowed_s&, size_t mostCovered) const;
    size_t CountCovered(const std::vector<Rect_s>& words) const;  // lines, and texts for several of them
    bool HasLineBetween(const Vector_c& a, const Vector_c& b) const;
    bool IsOnAnother(const Rect_s& text, const Rect_s& body) const;
    bool IsAlongAnother(const Rect_s& text, const Rect_s& body) const;
    bool IsReadAsOfAnother(const Rect_s& text, int object, const Rect_s& body) const;
    bool IsNearerToAnother(const Rect_s& text, int object) const;  // without its margin
    std::optional<Vector_c> Along(int object, const Rect_s& shape, const Allowed_s&, const std::function<bool(const Rect_s&)>& isFree,
                                  int row = 0, double step = usualStep,               // away from the part
                                  std::optional<double> marginOfNearest = {}) const;  // then no other part may be nearer to the text
    std::unordered_map<int64_t, Cell_s> cells;
    mutable std::unordered_map<int, std::vector<Segment_s>> edges;  // of each part, which its mark asks for several times
    std::vector<Rect_s> faces;                                      // of walls and slabs, large enough for a mark
    std::vector<Rect_s> strips;                                     // long footings, walls and beams of concrete
    std::vector<Segment_s> leaders;
    const drView_s view;
};

size_t marksThatCover(const drView_s&);  // in a plan of usual size: lines or other texts, for want of room
size_t coveredFigures(const drView_s&);  // of dimensions, by lines of others

}  // namespace drawings

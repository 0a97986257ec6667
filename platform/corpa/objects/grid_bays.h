#pragma once

// What a user means by new coordinates: which lines and bays of a grid are those of before, when others have come or gone.

#include <cstddef>
#include <optional>
#include <string>
#include <vector>

namespace model::objects {

struct GridPlace_s {
    double at = 0;
    std::string label;
    int plane = 0;                           // 0: nobody has told yet which line it is
    bool isUsed = false, isBayUsed = false;  // parts stand on this line, or between it and the next
    bool isBayCrossed = false;               // by parts that reach farther
};
using GridPlaces_t = std::vector<GridPlace_s>;  // in their order along the axis

struct GridBay_s {  // lies between two lines of before, and between these two now. Lines within it have come or gone.
    size_t from = 0, to = 0, newFrom = 0, newTo = 0;
};

struct GridReading_s {
    std::vector<GridBay_s> bays;              // that are still there; those of another width were stretched
    std::vector<std::optional<size_t>> line;  // for each of before: which it is now
};
GridReading_s InOrder(size_t lines);  // each is still there

// An old line is the new one of its plane, where that is known, or of its name, where the user has typed names and these tell; else what
// changes least is meant. None: there are as many lines as before, and they have kept their order.
enum class Labels_e { Kept, Typed };
std::optional<GridReading_s> ReadBays(const GridPlaces_t& before, const GridPlaces_t& now, bool areStoreys, Labels_e);

void NoteUse(GridPlaces_t&, double low, double high);  // by a part that reaches from here to there

// How far parts go along the axis with the lines and bays of their grid. What stands between two lines keeps its share of the bay, what
// stands close to one its distance, and what lies beyond the outermost goes with that. Between two levels it keeps its height above the
// floor.
class BayShift_c {
public:
    BayShift_c(const GridPlaces_t& before, const GridPlaces_t& now, const GridReading_s&, bool isUpright);
    bool IsNone() const;
    bool HaveGoneTo(const std::vector<double>& levels) const;  // of another grid: these have changed alike before
    size_t Count() const { return lines.size(); }
    std::optional<size_t> LineNear(double place) const;
    BayShift_c With(const std::vector<bool>& lines) const;  // for what the others don't concern

    struct Ends_s {
        double low = 0, high = 0;
    };
    Ends_s Of(double low, double high) const;  // for what reaches from here to there
    double At(double) const;                   // for what lies between its ends
    double Evenly(double) const;               // the same, but it always keeps its share
    double Nearest(double) const;              // as the nearest line; the middle stays that
    struct Even_s {
        double at = 0, share = 0;  // the latter differs where one stands aside, as a gable post does beside the splice at the ridge
    };
    std::vector<Even_s> EvenAmong(std::vector<double>) const;         // those as far from each other as from the lines
    void ShareOut(const std::vector<double>& rails);                  // one above the other: these keep their share
    void KeepInMiddle(double node);                                   // of its storey, where braces end halfway up
    bool IsInBay(double) const;                                       // not beyond the outermost lines
    std::optional<double> OfKeptBays(double low, double high) const;  // none: one of those in which it lies gets another width
    bool IsBetween(double) const;                                     // two lines, and close to none
    size_t BayOf(double) const;                                       // its number
    double WidthOf(size_t bay) const;                                 // as it was
    bool IsOnLine(double, double within) const;
    struct Way_s {
        double at = 0, by = 0;
    };
    std::vector<Way_s> LinesBetween(double low, double high) const;
    bool IsInMiddle(double) const;  // of a storey, within a millimetre
    bool IsShared(double) const;    // it was shared out, or kept in the middle
    // For what keeps its size, as openings do. None: it reaches from one line to another. A sill keeps its height above the floor.
    std::optional<double> OfWhole(double low, double high) const;

private:
    struct Line_s {
        double at = 0, by = 0;
        std::optional<double> ending, beginning;  // what ends here, what begins here
        std::optional<Ends_s> bay;                // what stands between this line and the next
        double reach[2] = {};                     // how far from here it still counts as standing on this line
        bool isGone = false;
    };
    const Line_s* lineNear(double) const;
    void noteReaches();
    std::vector<Line_s> lines;
    std::vector<double> evenHeights;
    bool isUpright;
};

}  // namespace model::objects

#pragma once

#include <optional>

class coRebar_c;

// Spliced bars overlap: each gets longer by its share of the lap, or shorter again when the splice changes. The lists and the workshop need
// them with it. Splices of older models begin with the first change.
bool mopLapBars(int splice);
void mopUnlapBars(int id);  // before a splice is deleted, or one of its bars, with which it goes

// A new cover of the whole bar is meant for its ends at the faces of the concrete: spliced ones keep their laps.
class mopSplicedEnds_c {
public:
    explicit mopSplicedEnds_c(const coRebar_c&);  // before it changes
    bool Keep(coRebar_c&) const;                  // true: they would have changed

private:
    struct End_s {
        int type = 0;
        double offset = 0;
    };
    std::optional<End_s> start, end;
};

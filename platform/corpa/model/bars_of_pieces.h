#pragma once

// One has divided a part with its bars, and changed those of one piece alone; the other one has changed them as a whole. They are divided
// once more then: the bars of the piece are the same as before, and what the first has set on them holds. Only for the sources of this
// folder.

#include <vector>

#include "corpa/records/rebar.h"
#include "corpa/store/store.h"

namespace model {

class BarsOfPieces_c {
public:
    void Note(int piece, int bars, const store::Record_s* whole);  // before the bars of the piece go; the whole, as the first has it
    void SetAgain() const;                                         // on those that have come in their place

private:
    struct Set_s {
        int piece, whole;
        store::Guid_s guid;
        db_rebar_s his, hisWhole;
    };
    std::vector<Set_s> all;
};

}  // namespace model

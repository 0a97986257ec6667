#pragma once

// The next file of an engineer has most of his last one again. What he hasn't changed stays as it stands in the model, with its connections
// and whatever the user has made of it. What he has changed changes here, too, and keeps its connections; what he has left out is selected,
// and so is what both have changed in different ways. What the user has deleted stays deleted. One rule for all files that bring parts.

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "corpa/records/object.h"
#include "exchange/api/sender.h"
#include "geometry/plain.h"

namespace next_file {
class Comparer_c;
}

struct qzMovedPart_s {
    int part;
    std::array<Vector_c, 2> by;  // its ends, from where they stand
};

struct qzKnownLine_s {                     // of a straight part
    int part;                              // 0: it was deleted since
    std::array<Vector_c, 2> member, line;  // as another program has it, and where the part ended then
};

class qzNextFile_c {
public:
    explicit qzNextFile_c(bool tellsProfiles = true);  // before the parts of the file are made; false: it has their lines alone
    ~qzNextFile_c();

    // Nobody has chosen numbering series: new parts get those of parts with their profile that stand for the file.
    enum Series_e { OfNone, OfUntold, OfAll };  // OfUntold: of those alone for which the file tells none
    void TakeSeriesOfLastFile(Series_e = OfAll);
    void HasAxesAlone();  // and doesn't tell how a part lies to its line: by its top edge, say
    void TellsNames();    // of the user's own, not a word for each kind of member
    void TellsClasses();
    void SetSender(const qzSender_s&);  // of several whose files have the same frame, each leaves out only what he had told himself
    void HasMembersAlone();             // such a file leaves no plate out

    // What an export has told of these parts: of what comes back, the rest was changed by the engineer, or here since.
    static void RememberSent(const Ids_t& parts);
    static void RememberCopied();  // of all: others have this model as well, and go on from what stands in it now

    static std::vector<qzKnownLine_s> KnownLines();  // by files that came or went

    // Once they are made, and before they are committed: takes those away whose equals stand in the model. The answer is what to tell of
    // those that stood there before; empty: nothing.
    std::string Compare();
    // The same for a file that names the parts which stand here: only new ones are made. `staying`: it has them elsewhere, but the user has
    // moved them, too. `source`: a GUID, for all files of one origin.
    std::string CompareNamed(const std::string& source, const std::vector<qzMovedPart_s>&, const Ids_t& leftOut, const Ids_t& staying);
    const Ids_t& GetMovedParts() const;  // by that
    const Ids_t& GetNewParts() const;    // that are left
    bool HasParts() const;               // the file

private:
    std::unique_ptr<next_file::Comparer_c> comparer;
};

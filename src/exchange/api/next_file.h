#pragma once

// The next file of an engineer has most of his last one again. What he hasn't changed stays as it stands in the model, with its connections
// and whatever the user has made of it. What he has changed changes here, too, and keeps its connections; what he has left out is selected,
// and so is what both have changed in different ways. What the user has deleted stays deleted. One rule for all files that bring parts.

#include <array>
#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "corpa/records/object.h"
#include "exchange/api/file_names.h"
#include "geometry/plain.h"

struct qzMovedPart_s {
    int part;
    std::array<Vector_c, 2> by;  // its ends, from where they stand
};

struct qzKnownLine_s {                     // of a straight part
    int part;                              // 0: it was deleted since
    std::array<Vector_c, 2> member, line;  // as another program has it, and where the part ended then
};

struct qzSentBent_s {  // a bent part as a file got it: where its own line began, and its straight pieces there
    Vector_c start;
    std::vector<std::array<Vector_c, 2>> pieces;
};

class qzNextFile_c {
public:
    explicit qzNextFile_c(bool tellsProfiles = true);  // before the parts of the file are made; false: it has their lines alone

    // Nobody has chosen numbering series: new parts get those of parts with their profile that stand for the file.
    enum Series_e { OfNone, OfUntold, OfAll };  // OfUntold: of those alone for which the file tells none
    void TakeSeriesOfLastFile(Series_e series = OfAll) { takesSeries = series; }
    void HasAxesAlone() { hasAxesAlone = true; }  // and doesn't tell how a part lies to its line: by its top edge, say
    void TellsNames() { tellsNames = true; }      // of the user's own, not a word for each kind of member
    void TellsClasses() { tellsClasses = true; }
    void SetSender(const std::string&);            // of several whose files have the same frame, each leaves out what he had told himself
    void HasMembersAlone() { hasPlates = false; }  // such a file leaves no plate out

    // What an export has told of these parts: of what comes back, the rest was changed by the engineer, or here since.
    static void RememberSent(const Ids_t& parts);
    static void RememberCopied();  // of all: others have this model as well, and go on from what stands in it now

    static std::vector<qzKnownLine_s> KnownLines();  // by files that came or went

    // Once they are made, and before they are committed: takes those away whose equals stand in the model. The answer is what to tell of
    // those that stood there before; empty: nothing.
    std::string Compare();
    // The same for a file that names the parts which stand here: only new ones are made. `staying`: it has them elsewhere, but the user has
    // moved them, too. `source`: a GUID, for all files of one origin.
    std::string CompareNamed(const std::string& source, const std::vector<qzMovedPart_s>&, const Ids_t& leftOut, Ids_t staying);
    const Ids_t& GetMovedParts() const { return movedParts; }  // by that
    const Ids_t& GetNewParts() const { return parts; }         // that are left
    bool HasParts() const { return hasParts; }                 // the file

private:
    struct Shape_s;
    struct Bent_s;
    struct Comparison_s;
    struct Mark_s {  // of a part that came with a file
        std::string guid, file, content;
        std::vector<std::string> words;  // for each of what can be changed by itself
    };
    struct DeletedLine_s {
        std::vector<std::string> words;
        std::vector<std::array<Vector_c, 2>> pieces;
    };
    struct FromFile_s {
        std::string content, mark;  // of what stands for it in the model
        std::string line;           // and its profile, if it is a straight member
        qzCalled_s called;
    };
    using GuidsByContent_t = std::unordered_map<std::string, std::string>;
    enum class SentAs_e { File, Copy };
    static void remember(const Ids_t& parts, SentAs_e);
    static Shape_s shapeOf(int part, const std::string& untold);
    static std::string bodyOf(Shape_s, bool withProfile = true);
    static std::string ContentBehind(int earlier, const Shape_s&);
    std::string UntoldOf(int part) const;  // what the file doesn't tell of it
    void FindNewParts();
    void NameProfilesAsHere() const;
    void PlaceAsSent();  // the new parts of a file that has axes alone
    void PlaceAsToldBefore() const;
    std::vector<Vector_c> EndsInFile(int part) const;  // of its steel
    void JoinArcs();
    void JoinPieces();  // of bent parts
    std::vector<Bent_s> FindBent() const;
    bool MakeWhole(const Bent_s&, const Ids_t& pieces, const Vector_c& by);
    void JoinSeries(const std::string& file) const;  // empty: of all parts
    void ReadMarks();
    void ReadMark(int part);
    void KnowCopied();
    void ReadSent(int part, const std::vector<std::string>& states);
    void WriteLastFile(const std::string& file, GuidsByContent_t);
    Ids_t FindDeleted(const std::string& file, const std::unordered_map<int, FromFile_s>& told) const;
    Ids_t FindPlatesAt(const std::vector<Vector_c>& ends, const std::vector<std::pair<int, int>>& moved) const;
    // The steps of Compare, in their order
    void LeaveEqual(Comparison_s&);
    void FindFile(Comparison_s&);  // of which this one is the next
    bool IsVague(const Comparison_s&) const;
    void LeaveDeleted(Comparison_s&, const Ids_t& deleted);
    void LeaveSentAndDeleted(Comparison_s&);
    bool WasSent(int part) const;  // and is gone since
    std::vector<Ids_t> FindOnDeletedLines() const;
    void FindOutdated(Comparison_s&) const;
    bool HasHadLast(const Comparison_s&) const;
    bool HasHadCopy(const std::unordered_set<int>& inFile) const;
    Ids_t FindLeftOut(const Comparison_s&) const;
    void FindChanges(Comparison_s&) const;
    void TakeChanges(Comparison_s&);
    void LeavePlatesAsHere(Comparison_s&);
    void LeaveToConnections(Comparison_s&);
    bool LeaveAsHere(int part, int earlier, Comparison_s&) const;
    void TakeNames(Comparison_s&);
    void NoteFile(Comparison_s&);
    std::vector<std::vector<Vector_c>> DeletedLines() const;
    std::string MoveBack();               // onto those of an earlier file, if all have moved alike and the user wants that; what to tell
    int FindEqual(const Shape_s&) const;  // 0: none
    bool IsEqual(int earlier, const Shape_s&) const;
    bool HasItsProfile(int part, int earlier) const;
    bool IsCalledOtherwise(int part, int earlier) const;
    double Otherness(int part, int earlier, double distance) const;
    Ids_t OnSameLines(const std::unordered_set<int>& staying) const;
    std::vector<std::pair<int, int>> FindMoved(const std::unordered_set<int>& staying) const;  // parts, and what each of them was
    bool IsAsImported(int earlier, int part) const;
    struct Origin_s {
        std::string file;      // empty: this is the first
        bool isWhole = false;  // most of what that file brought is there
    };
    Origin_s FindOrigin(const Ids_t& parts) const;
    bool IsOfSender(int part, const Mark_s&) const;
    bool IsMostOfExport(const Ids_t& parts) const;

    const bool tellsProfiles;
    const Ids_t before;
    std::unordered_map<int, Mark_s> marks;                                          // of earlier files
    std::unordered_map<int, std::vector<std::string>> sent;                         // the words of those that an export has told
    std::unordered_map<int, std::vector<std::vector<std::string>>> sentBefore;      // and earlier ones, which mails that cross answer
    std::unordered_map<int, int> answered;                                          // the last export before his file that told of it
    std::unordered_multimap<std::string, std::vector<std::string>> sentAndDeleted;  // their words, by where they ended
    std::unordered_set<std::string> deletedPlates;                                  // the same of connections: their bodies
    std::map<std::string, Ids_t> deletedSinceCopied;                                // parts of the file by their numbers, which a copy has
    std::vector<DeletedLine_s> deletedLines;                                        // bent ones, and those that analysis models have told
    std::unordered_map<int, qzSentBent_s> bentMembers;                              // as these have told them
    std::unordered_map<int, std::vector<qzCalled_s>> called;                        // as files have called them
    std::unordered_map<int, int> exports;                                           // and by which, where that is known
    std::unordered_map<std::string, int> platesByBody;                              // of connections, as an export has told them
    std::unordered_map<std::string, int> partsByContent;                            // as those files had them
    std::map<std::string, GuidsByContent_t> lastFiles;                              // what each had at last, by its name
    Ids_t parts, movedParts;
    std::unordered_map<int, std::vector<Vector_c>> axesOfFile;  // that has these alone
    std::unordered_set<int> madeWhole;                          // of pieces, and so without cuts
    Ids_t inOtherPieces;                                        // bent parts here of which the file has only some pieces as they are
    Series_e takesSeries = OfNone;
    bool hasParts = false, hasPlates = true, hasAxesAlone = false, tellsNames = false, tellsClasses = false;
    std::unordered_set<int> newest;  // that one export alone has told
    int lastExport = 0;
    std::string sender;                                     // a word
    std::unordered_map<int, std::set<std::string>> toldBy;  // whose files have had a part, as far as these tell
    std::set<std::string> filesOfSender;
    std::unordered_set<int> copies;  // which of the exports were copies of the model
    bool isOfSent = false;           // most of the file was drawn here, or came before
};

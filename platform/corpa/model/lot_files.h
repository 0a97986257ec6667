#pragma once

// What each lot has had last, where the workshop gets its files lot by lot. Lots share their marks: in a folder the file of one takes the
// place of another's.

#include <map>
#include <set>
#include <string>
#include <utility>

namespace model {

using Lot_t = std::pair<int, int>;  // the phase, and the number of the lot or 0
Lot_t LotOf(int object);

struct LotFile_s {
    std::string piece;  // a text that is the same for equal pieces, whatever lot they are in
    int quantity = 0;
};

enum LotNews_e {
    AS_THE_LOT_HAD_IT,
    NEW_IN_THE_LOT,
    OTHER_QUANTITY,
    NEEDED_AGAIN,  // the lot has had this piece before, or another one has, when these are its first files
    OTHER_PIECE
};

struct LastLots_s {  // for which a file was made last
    std::set<Lot_t> lots;
    int most = 0;  // of their pieces, where only some were asked for; 0: it counts all
};

class LotFiles_c {  // of the open model, for one kind of files
public:
    explicit LotFiles_c(std::string kind, std::set<std::string> kindsInFolder);  // that take each other's place

    // `there`: what lies in its place, which may be older than this record. Null: nothing
    LotNews_e NewsOf(const std::string& name, const std::set<Lot_t>&, const LotFile_s&, const LotFile_s* there) const;
    int QuantityBefore(const std::string& name, const std::set<Lot_t>&) const;
    std::set<std::string> Of(const std::set<Lot_t>&) const;  // the files that these lots have had
    LastLots_s LotsOfLast(const std::string& name) const;    // whose file lies in the folder
    void Note(const std::string& name, const LastLots_s&, const LotFile_s&);
    void Recount(const std::string& name, int quantity);             // what lies in the folder
    void NoteGone(const std::string& name, const std::set<Lot_t>&);  // they need it no longer
    void Store() const;                                              // it stays when the user undoes his work

private:
    struct Had_s {
        int run = 0, quantity = 0;
        std::string piece;
        int most = 0;
        bool isGone = false;
    };
    using Lots_t = std::map<Lot_t, Had_s>;
    const Lots_t* Find(const std::string& name) const;
    int LastRun(const std::string& name) const;

    const std::string kind;
    const std::set<std::string> kindsInFolder;
    std::map<std::pair<std::string, std::string>, Lots_t> files;  // by kind and name
    int run = 1;
};

}  // namespace model

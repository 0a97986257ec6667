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
    NEEDED_AGAIN,  // the first files of a lot: another one has had this piece
    OTHER_PIECE
};

class LotFiles_c {  // of the open model, for one kind of files
public:
    explicit LotFiles_c(std::string kind);

    // `there`: what lies in its place, which may be older than this record. Null: nothing
    LotNews_e NewsOf(const std::string& name, const std::set<Lot_t>&, const LotFile_s&, const LotFile_s* there) const;
    int QuantityBefore(const std::string& name, const std::set<Lot_t>&) const;
    std::set<std::string> Of(const std::set<Lot_t>&) const;     // the files that these lots have had
    std::set<Lot_t> LotsOfLast(const std::string& name) const;  // for which it was made last, of whatever kind
    void Note(const std::string& name, const std::set<Lot_t>&, const LotFile_s&);
    void Forget(const std::string& name, const std::set<Lot_t>&);  // they need it no longer
    void Store() const;                                            // it stays when the user undoes his work

private:
    struct Had_s {
        int run = 0, quantity = 0;
        std::string piece;
    };
    using Lots_t = std::map<Lot_t, Had_s>;
    const Lots_t* Find(const std::string& name) const;

    const std::string kind;
    std::map<std::pair<std::string, std::string>, Lots_t> files;  // by kind and name
    int run = 1;
};

}  // namespace model

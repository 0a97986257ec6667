#pragma once

// Many files know no bent parts and have them in straight pieces. When all of these are there, they are that part again.

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "corpa/records/part.h"
#include "exchange/next_file/lines.h"
#include "exchange/next_file/words.h"

namespace next_file {

using Piece_t = std::array<Vector_c, 2>;  // a straight one of a bent part
bool liesOn(const Piece_t&, const Line_t&);

std::vector<Ends_s> straightPiecesOf(const db_part_s&);
Vector_c startOf(int part);  // of its own line
bool isBentAs(int part, const std::vector<Piece_t>& pieces);

struct SentBent_s {  // a bent part as a file got it: where its own line began, and its straight pieces there
    Vector_c start;
    std::vector<Piece_t> pieces;
    std::string profile{};  // as a word; empty: untold
};
std::optional<SentBent_s> sentBentFrom(const Words_t&);

struct Bent_s {
    int part;
    std::vector<Ends_s> pieces;     // as the file may have it
    std::optional<Vector_c> since;  // how far the part has moved since a file got these; none: they are its own
    bool mayMove = true;            // false: with another profile their middles would move with the edge by which it is placed
    std::string profile{};          // with which alone they may have moved; empty: with any
};

}  // namespace next_file

#pragma once

// What holds the ends of parts in an analysis model that other programs get and give back. For the library's own sources.

#include <array>
#include <string>
#include <unordered_map>
#include <vector>

#include "calvix/exchange.h"

namespace analysis {

struct HeldEnd_s {
    int node = -1;            // index; with a rigid arm the one behind it, if that has the support
    std::string support;      // "-": none; else six digits as of `Restraint_s`, and its springs
    std::string release;      // of the part from what it meets
    Restraint_s how, joined;  // the same as values
};
using HeldEnds_t = std::array<HeldEnd_s, 2>;
using Members_t = std::vector<const ExchangeMember_s*>;

class Holds_c {
public:
    explicit Holds_c(const Exchange_s&);
    HeldEnds_t Of(const Members_t&, const Vector_c& way) const;  // of a part, whose start lies against the way

private:
    int SupportOf(int node) const;

    const Exchange_s& model;
    std::unordered_multimap<int, int> arms;  // node → the other end
};

std::string TextOf(const HeldEnds_t&);                                                  // four words: support and release of each end
bool AreHeldAlike(const std::string& one, const std::string& other, bool tellSprings);  // two such words

}  // namespace analysis

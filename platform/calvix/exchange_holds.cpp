/*
 * Puts what holds the two ends of a part into short texts that can be compared. A `Holds_c` first
 * notes the rigid links of a model under both their nodes; `Of` then finds the outermost nodes of
 * a part's pieces, steps over a link to a support, and fills in texts and values. `TextOf` strings
 * the texts together, and `AreHeldAlike` compares single ones. The model is kept by reference and
 * has to outlive the `Holds_c`.
 */
#include "calvix/exchange_holds.h"

#include <algorithm>

#include "fundora/text.h"
#include "geometry/vector_math.h"

namespace analysis {

namespace {

enum { FREE = 1, SPRING = 2 };

std::string textOf(const Restraint_s& r) {
    std::string digits, springs;
    for (size_t i = 0; i < r.code.size(); ++i) {
        digits += std::to_string(r.code[i]);
        // Codes 0, 0, 0, 2, 1, 1 with a spring of 5000 give "000211:5e+03". Springs that agree in
        // three digits count as the same.
        if (r.code[i] >= SPRING) springs += tools::FormatText(":%.3g", r.spring[i]);
    }
    return digits + springs;
}

// A column doesn't turn about its own axis, also where its foot is a hinge: files hold it there.
Restraint_s asSupport(Restraint_s r) {
    if (r.code[3] == FREE && r.code[4] == FREE) r.code[5] = FREE;
    return r;
}

}  // namespace

Holds_c::Holds_c(const Exchange_s& of) : model(of) {
    for (const ExchangeMember_s& member : model.members)
        if (member.profile == rigidLink) {
            arms.emplace(member.node[0], member.node[1]);
            arms.emplace(member.node[1], member.node[0]);
        }
}

int Holds_c::SupportOf(int node) const {
    const auto isHeld = [this](int at) { return model.nodes[static_cast<size_t>(at)].supported; };
    if (isHeld(node)) return node;
    for (auto [arm, end] = arms.equal_range(node); arm != end; ++arm)
        if (isHeld(arm->second)) return arm->second;
    return node;
}

// The ends are found by their place along the way; of equal places the first one met stays.
// Without pieces both nodes remain -1.
HeldEnds_t Holds_c::Of(const Members_t& pieces, const Vector_c& way) const {
    HeldEnds_t ends;
    std::array<double, 2> furthest{};
    for (const ExchangeMember_s* const piece : pieces)
        for (const size_t i : {0u, 1u}) {
            const double place = geometry::Dot(model.nodes[static_cast<size_t>(piece->node[i])].at, way);
            for (const size_t end : {0u, 1u}) {
                if (ends[end].node >= 0 && (end ? place <= furthest[end] : place >= furthest[end])) continue;
                furthest[end] = place;
                ends[end].node = piece->node[i];
                ends[end].joined = piece->release[i];
            }
        }
    for (HeldEnd_s& end : ends) {
        if (end.node < 0) continue;
        const ExchangeNode_s& node = model.nodes[static_cast<size_t>(end.node = SupportOf(end.node))];
        end.how = asSupport(node.support);
        // A support that leaves every direction free holds nothing, so it reads as none.
        const bool isHeld = node.supported && std::ranges::any_of(end.how.code, [](int code) { return code != FREE; });
        end.support = isHeld ? textOf(end.how) : "-";
        end.release = textOf(end.joined);
    }
    return ends;
}

std::string TextOf(const HeldEnds_t& ends) {
    return ends[0].support + ' ' + ends[0].release + ' ' + ends[1].support + ' ' + ends[1].release;
}

bool AreHeldAlike(const std::string& one, const std::string& other, bool tellSprings) {
    const auto withoutSprings = [](std::string text) {  // which such a file holds fixed
        // "000211:5e+03" becomes "000011".
        text.resize(std::min(text.size(), text.find(':')));
        std::ranges::replace(text, '2', '0');
        return text;
    };
    return one == other || (!tellSprings && withoutSprings(one) == withoutSprings(other));
}

}  // namespace analysis

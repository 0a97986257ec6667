#include "indexa/profile_items.h"

namespace {

// Siblings may be thousands: each is taken out of the chain before it dies.
template <class Node>
void dropChain(std::unique_ptr<Node>& next) {
    while (next) next = std::move(next->next);
}

}  // namespace

pdbProfileTreeItem_t::~pdbProfileTreeItem_t() { dropChain(next); }
pdbProfileTreeRule_t::~pdbProfileTreeRule_t() { dropChain(next); }

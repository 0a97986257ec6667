#pragma once

// What all who share the model last agreed on, of each object that this user has changed since. So a read-in can tell what each side has
// done, field by field. Only for the sources of this folder.

#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "corpa/store/store.h"

namespace model {

struct Agreed_s {
    std::shared_ptr<const store::Record_s> record;
    std::shared_ptr<const store::Attributes_t> attributes;  // null: none
    int father = 0;
    std::vector<std::shared_ptr<const store::Record_s>> dragged{};  // as the lines of a grid have left it, each time
    bool isPutBack = false;                                         // from there, when the model was saved last
    bool isGoneForAll = false;                                      // others have deleted it, too
};

const Agreed_s* agreedOn(int id);                   // null: the object is new, or was changed by a program that didn't keep this
void noteAgreed(std::span<const store::Change_s>);  // of a commit, before it is stamped
void setAgreed(int id, Agreed_s);
std::vector<int> OnlyDraggedHere();  // this user has changed their place with a grid alone
bool IsPutBackHere(int id);          // a grid has taken it along, and then this user has moved it to where all have it
void forgetAgreed();                 // a new baseline is what the model holds
void forgetAgreedOnUnchanged();      // what others have sent has taken the place of this user's changes

void readAgreed();                            // out of the store
std::function<std::string()> agreedAsText();  // as it is now; the function may run on any thread
constexpr const char* agreedBlock = "agreed";

}  // namespace model

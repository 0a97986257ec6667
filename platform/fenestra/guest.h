#pragma once

// Who works beside the user, as a macro that another program has started. Dialogs that the user has open are his, and may hold what he is
// just typing: a guest can read them, but opens, fills in and closes only dialogs of his own.

#include <set>
#include <string>

namespace fenestra {

class GuestScope {  // the guest's turn
public:
    explicit GuestScope(std::set<int>& opened);  // the frames of his dialogs, through all of his turns
    ~GuestScope();
    GuestScope(const GuestScope&) = delete;
    GuestScope& operator=(const GuestScope&) = delete;

private:
    struct Guest_s* const previous;
};

bool RefuseGuest(const std::string& reason);       // his operation counts as not done; false when it is no guest's turn
void CloseDialogsOf(const std::set<int>& opened);  // those that are still there, by their close boxes

}  // namespace fenestra

#pragma once

// What long work shows in the progress dialog of "fundora/cancel.h".

#include <cstddef>
#include <string_view>

class cnclBox_c {  // that dialog, for work on so many objects: of a whole plant it is known to last, and the dialog comes at once
public:
    explicit cnclBox_c(size_t objects, std::string_view message = {}, std::string_view option = {});
    ~cnclBox_c();
    cnclBox_c(const cnclBox_c&) = delete;
    cnclBox_c& operator=(const cnclBox_c&) = delete;
};

// Work of several pieces, each of which tells its own 0 to 100 per cent, on one bar that only goes on. How many will come is not known, so
// each takes a third of what the bar has left.
class cnclPieces_c {
public:
    cnclPieces_c();
    ~cnclPieces_c();
    cnclPieces_c(const cnclPieces_c&) = delete;
    cnclPieces_c& operator=(const cnclPieces_c&) = delete;
};

class cnclShare_c {  // a piece whose weight is known: so many per cent of what is left. Does nothing outside of such work
public:
    explicit cnclShare_c(double ofTheRest);
    ~cnclShare_c();
    cnclShare_c(const cnclShare_c&) = delete;
    cnclShare_c& operator=(const cnclShare_c&) = delete;

private:
    const bool isCounted;
};

class cnclTakingBack_c {  // while all of the work is taken back: its bar goes back to the start
public:
    cnclTakingBack_c();
    ~cnclTakingBack_c();
    cnclTakingBack_c(const cnclTakingBack_c&) = delete;
    cnclTakingBack_c& operator=(const cnclTakingBack_c&) = delete;

    static bool IsAlive();
};

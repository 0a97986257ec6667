#pragma once

// Jobs give their files the same names: P_1 is a beam in one and a plate in the next. One of these for each run that writes files.

#include <string>

bool diaIsWrittenHere(const std::string& path);  // from the open model, outside its folder, and by nobody else since

class diaReplacing_c {
public:
    // Asks before the first file outside the model's folder that was not written from this model. After a No nothing of the
    // run may be written any more.
    bool MayWrite(const std::string& path);
    bool IsRefused() const { return answer == LEAVE; }

private:
    enum Answer_e { NOT_ASKED, REPLACE, LEAVE } answer = NOT_ASKED;
};

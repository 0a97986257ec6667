#pragma once

// Enter presses OK in a dialog of properties, which keeps them for the next new object. Who opens an object and types means that one:
// in the dialogs that are opened during the life of this, Enter presses Modify until they are opened again.

class diaEnterModifies_c {
public:
    diaEnterModifies_c() { ++alive; }
    ~diaEnterModifies_c() { --alive; }
    diaEnterModifies_c(const diaEnterModifies_c&) = delete;
    diaEnterModifies_c& operator=(const diaEnterModifies_c&) = delete;
    static bool IsMeant() { return alive; }

private:
    static inline int alive = 0;
};

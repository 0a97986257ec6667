#pragma once

// The one access point of the drawing library: drawings::Drawings_i::Get(0)->Name(…). User-interface thread only.

#include "plana/commands.h"
#include "plana/creation.h"
#include "plana/database.h"
#include "plana/events.h"
#include "plana/graphics.h"
#include "plana/objects.h"
#include "plana/resources.h"
#include "plana/texts.h"

namespace drawings {

class Drawings_i : public DrawingDatabase_i,
                   public DrawingEvents_i,
                   public DrawingObjects_i,
                   public DrawingCommands_i,
                   public DrawingCreation_i,
                   public DrawingTexts_i,
                   public DrawingResources_i,
                   public DrawingGraphics_i {
public:
    static Drawings_i* Get(int = 0);  // never null; the argument is always 0

private:
    Drawings_i() = default;
};

struct DatabaseScope {  // `if (DatabaseScope s("Model"); s) …`
    explicit DatabaseScope(const char* name) : entered(Drawings_i::Get()->EnterDatabase(name)) {}
    ~DatabaseScope() {
        if (entered) Drawings_i::Get()->LeaveDatabase();
    }
    DatabaseScope(const DatabaseScope&) = delete;
    DatabaseScope& operator=(const DatabaseScope&) = delete;
    explicit operator bool() const { return entered; }

private:
    bool entered;
};

struct ViewScope {  // another working view for the length of a scope
    explicit ViewScope(int view) {
        Drawings_i::Get()->BeginActiveDrawingWork();
        valid = Drawings_i::Get()->SetWorkingView(view);
    }
    ~ViewScope() { Drawings_i::Get()->EndActiveDrawingWork(); }
    ViewScope(const ViewScope&) = delete;
    ViewScope& operator=(const ViewScope&) = delete;
    explicit operator bool() const { return valid; }

private:
    bool valid;
};

}  // namespace drawings

#pragma once

// Drawings of a model that several users work in. Who edits one, tells the server; it answers the question of the others,
// ModelUsers_i::GetDrawingLock.

#include <string>

namespace model {

enum DrawingReport_e { DRAWING_CLOSED, DRAWING_OPENED, DRAWING_SAVED };

class DrawingServer_i {  // a ServerClient_i may be one, too
public:
    virtual ~DrawingServer_i() = default;
    virtual bool ReportDrawing(const std::string& model, const std::string& drawing, DrawingReport_e, int key) = 0;  // false: refused
};

bool ReportDrawing(const std::string& drawing, DrawingReport_e, int key);  // true in a single-user model

}  // namespace model

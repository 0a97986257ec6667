#pragma once

#include <string>
#include <vector>

#include "corpa/records/object.h"

struct db_drawing_c_tag : model::store::RecordOf<db_drawing_c_tag, DB_DRAWING> {  // one drawing in the list; in the model's own database
    std::string key;                                                              // name key, "W [P1]"; unique without regard to case
    std::string name;                                                             // as the list shows it
    int kind = 0;                                                                 // drawings::DrawingKind_e
    int object = 0;                                                               // → model object that it documents
    int sheet = 1;                                                                // 1 is not part of the key
    int flags = 0;                                                                // 0x10 master drawing
    int lock = 0;                                                                 // 1 locked, 2 frozen
    int issue = 0;                                                                // 0x40 issued, 0x80 changed after issue
    int status = 1;                                                               // drawings::ChangeState_e
    unsigned bits = 1;                                                            // drawings::DrawingStatus_e, without lock and issue
    bool exists = true;                                                           // false: deleted, still in the undo steps
    double width = 0, height = 0;                                                 // of the sheet
    int created[3]{}, modified[3]{}, plotted[3]{};                                // day, month, year; 0 none
    std::string file;    // "D0000000012.dg": the content; snapshot and preview carry the same name
    std::string layout;  // its name, for lists
    Ids_t objects;       // → model objects shown

    void Visit(model::store::FieldVisitor_i&) override;
};

struct db_drawing_link_s : model::store::RecordOf<db_drawing_link_s, DB_DRAWING_LINK> {  // a view of `source` that `target` shows
    int source = 0, target = 0;                                                          // → drawings
    int view = 0;                                                                        // identifier in the source
    int states = 0;                                                                      // 1 moved, 2 copied, 4 referred to
    void Visit(model::store::FieldVisitor_i&) override;
};

#pragma once

// What the lines of grids take along. It is nobody's own work: a user has only changed the grid.

#include <map>
#include <memory>

#include "corpa/store/journal.h"
#include "corpa/store/record.h"

namespace model::objects {

struct Dragged_s {
    std::shared_ptr<const store::Record_s> from, to;  // null: something else has changed it in between
};
std::map<int, Dragged_s> TakeDragged();  // since the last call
bool IsGridDragging();

class NoteDragged_c : store::StoreListener_i {  // while a grid drags
public:
    NoteDragged_c();
    ~NoteDragged_c() override;
    NoteDragged_c(const NoteDragged_c&) = delete;
    NoteDragged_c& operator=(const NoteDragged_c&) = delete;

private:
    void OnChange(const store::Change_s&) override;
    const bool isOutermost;
};

}  // namespace model::objects

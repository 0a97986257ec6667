#pragma once

#include <memory>
#include <optional>

#include "corpa/records/crud.h"

// The record of an object in the current coordinate system; nothing when there is none of this struct. db_object_s reads any object.
template <class Record_t>
std::optional<Record_t> drReadRecord(int id) {
    static const std::unique_ptr<productmodel::DbStructCrud_i> reader(productmodel::CrudObject_c::CreateDbStructCrud());
    std::optional<Record_t> record(std::in_place);
    record->id = id;
    if (!reader->Read(*record)) record.reset();
    return record;
}

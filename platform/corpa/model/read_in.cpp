/*
 * Hands out, per model, the records of the read-in and of waiting grid work.
 */
#include "corpa/model/read_in.h"

#include "corpa/model/state.h"

namespace model {

ReadIn_s& readIn() { return perModel<ReadIn_s>(); }
Waiting_s& waiting() { return perModel<Waiting_s>(); }

}  // namespace model

/*
 * Makes one crud object at the first request and keeps it.
 */
#include "testing/struct_crud.h"

productmodel::DbStructCrud_i* qztGetStructCrud() {
    static const std::unique_ptr<productmodel::DbStructCrud_i> crud(productmodel::CrudObject_c::CreateDbStructCrud());
    return crud.get();
}

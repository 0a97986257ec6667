#pragma once

// Everything asked of or done to single objects and lists of objects, as `model::Model_i::Get()->Name(…)`. An identifier below 11
// means no object. Include the smallest header that serves.

#include "corpa/inquire/query.h"
#include "corpa/objects/assemblies.h"
#include "corpa/objects/attributes.h"
#include "corpa/objects/components.h"
#include "corpa/objects/create.h"
#include "corpa/objects/extras.h"
#include "corpa/objects/geometry.h"
#include "corpa/objects/identity.h"
#include "corpa/objects/modify.h"
#include "corpa/objects/relations.h"
#include "corpa/objects/search.h"
#include "corpa/objects/solid_settings.h"
#include "corpa/objects/solids.h"

namespace model {

class ModelObjects_i : public ObjectIdentity_i,
                       public ObjectRelations_i,
                       public ObjectAssemblies_i,
                       public ObjectAttributes_i,
                       public ObjectGeometry_i,
                       public ObjectSearch_i,
                       public ObjectCreation_i,
                       public ObjectComponents_i,
                       public ObjectChanges_i,
                       public ObjectSolidSettings_i,
                       public ObjectSolids_i,
                       public ObjectExtras_i,
                       public ObjectInquiry_i {};

}  // namespace model

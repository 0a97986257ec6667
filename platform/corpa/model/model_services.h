/*
 * Joins the separate service interfaces of the model into one class, which Model_i inherits beside
 * the one for objects.
 */
#pragma once

// Everything asked of the model that is not about single objects. Include the smallest header that serves.

#include "corpa/model/changes.h"
#include "corpa/model/checks.h"
#include "corpa/model/definitions.h"
#include "corpa/model/diagnostics.h"
#include "corpa/model/exchange.h"
#include "corpa/model/file.h"
#include "corpa/model/filters.h"
#include "corpa/model/hooks.h"
#include "corpa/model/lists.h"
#include "corpa/model/numbering.h"
#include "corpa/model/package.h"
#include "corpa/model/planes.h"
#include "corpa/model/references.h"
#include "corpa/model/settings.h"
#include "corpa/model/users.h"
#include "corpa/model/views.h"

namespace model {

// Adds nothing of its own. A name that two of these bases declare is ambiguous when called through
// this class, even with other parameters, so a new method needs a name that no other base has. A
// new service needs both its include above and its base here.
class ModelServices_i : public ModelHooks_i,
                        public ModelFile_i,
                        public ModelUsers_i,
                        public ModelChanges_i,
                        public ModelViews_i,
                        public ModelPlanes_i,
                        public ModelLists_i,
                        public ModelNumbering_i,
                        public ModelFilters_i,
                        public ModelDefinitions_i,
                        public ModelPackages_i,
                        public ModelExchange_i,
                        public ModelChecks_i,
                        public ModelSettings_i,
                        public ModelReferences_i,
                        public ModelDiagnostics_i {};

}  // namespace model

/*
 * Shows that building a System is enough to make one label resolve alike through the options and
 * the model callbacks, and that a new model shares the ready profile catalog instance.
 */
#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "corpa/model/callbacks.h"
#include "corpa/model/model.h"
#include "indexa/catalogs.h"
#include "support/system.h"

TEST(Registration, LibrariesKnowTheSystem) {
    System system;
    EXPECT_EQ(optOptions_c::Get().GetString("albl_Concrete"), "Concrete");
    EXPECT_EQ(model::callbacks().GetLabelText("albl_Concrete"), "Concrete");

    system.NewModel();
    EXPECT_TRUE(catalogs::ProfileCatalogs_i::Get()->IsReady()) << "found through the options: " << system.TakeLog();
    EXPECT_EQ(model::Model_i::Get()->GetProfileCatalogs(), catalogs::ProfileCatalogs_i::Get());
}

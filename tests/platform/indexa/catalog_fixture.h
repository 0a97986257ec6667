/*
 * Opens the delivered catalogs over a temporary model folder before each test and closes them
 * after it; tests reach them through the global catalog getters or the profile manager.
 */
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <string>

#include "fundora/common.h"
#include "indexa/bolts.h"
#include "indexa/catalogs.h"
#include "indexa/materials.h"
#include "indexa/profile_manager.h"
#include "indexa/reinforcement.h"
#include "support/folders.h"
#include "support/option_table.h"

class DeliveredCatalogs : public testing::Test {  // the catalogs that ship, open for a new model
protected:
    void SetUp() override {
        options.values["QZ_PROFDB"] = runFolder() + "/catalogs/";
        catalogs::options::SetInstance(&options);
        ASSERT_TRUE(catalogs::OpenCatalogs(model.path().string()));
        profiles = catalogs::ProfileCatalogs_i::Get()->GetProfileManager();
        ASSERT_TRUE(profiles);
    }
    void TearDown() override {
        catalogs::CloseCatalogs();
        // The global pointer would otherwise outlive the option table, which dies with the
        // fixture.
        catalogs::options::SetInstance(nullptr);
    }

    TemporaryFolder model;
    OptionTable_c options;
    catalogs::ProfileManager_i* profiles = nullptr;
};

/*
 * Writes the dialog definitions of plug-ins as files and checks which plug-ins get one. The folder
 * comes from the data folder options, which the test points at its own folder and restores at the
 * end. The same list is written several times, so that edited files and missing folders can be
 * tried too.
 */
#include "shell/settings/appl_plugin_files.h"

#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "base/plugins/plugin_manager.h"
#include "support/system.h"

TEST(PluginFiles, HoldTheDefinitionsOfDialogs) {
    System system;
    optOptions_c& options = optOptions_c::Get();
    const std::string before = options.GetString("QZUSERDATADIR"), folder = system / "Runtime/plugins/";
    options.SetString("QZUSERDATADIR", system / "");
    // Beam and Plate alone may get files. From Runtime/plugins the name with ../../ would lead up
    // to the test's own folder, where Escaped.inp is looked for below.
    const plgPluginPage_s plugins[] = {{"Beam", "page(\"1\") {}"},
                                       {"Tool", "no dialog", true},
                                       {"Empty", ""},
                                       {"../../Escaped", "page(\"1\") {}"},
                                       {"Plate", "page(\"2\") {}"}};
    applWritePluginFiles(plugins);
    EXPECT_EQ(readFile(folder + "application.inp"), "Beam.inp\nPlate.inp\n");
    EXPECT_EQ(readFile(folder + "Plate.inp"), "page(\"2\") {}");
    EXPECT_FALSE(std::filesystem::exists(system / "Escaped.inp"));

    writeFile(folder + "Beam.inp", "edited");
    options.SetBool("QZ_DO_NOT_OVERWRITE_PLUGIN_INP_FILE", true);
    applWritePluginFiles(plugins);
    EXPECT_EQ(readFile(folder + "Beam.inp"), "edited");
    options.SetBool("QZ_DO_NOT_OVERWRITE_PLUGIN_INP_FILE", false);
    applWritePluginFiles(plugins);
    EXPECT_EQ(readFile(folder + "Beam.inp"), "page(\"1\") {}");

    const std::string data = options.GetString("QZDATADIR");
    // With both folders empty, a path put together carelessly would be relative and begin with
    // Runtime.
    options.SetString("QZUSERDATADIR", "");
    options.SetString("QZDATADIR", "");
    applWritePluginFiles(plugins);
    EXPECT_FALSE(std::filesystem::exists("Runtime")) << "in the current folder";
    options.SetString("QZUSERDATADIR", before);
    options.SetString("QZDATADIR", data);
}

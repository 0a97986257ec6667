/*
 * Gathers the project's texts, the folders named in the settings and the program's version,
 * language and environment into one record, and writes it as the only entry of the open model's
 * own file. The writer starts from what that file already holds and lets the filler overwrite its
 * part, so a field the filler doesn't touch, such as the template's name, survives.
 */
#include "dialogs/model/model_description.h"

#include "base/kit/fenestra_interface.h"
#include "base/options/opt_options.h"
#include "base/tools/dstring.h"
#include "corpa/model/model.h"
#include "dialogs/model/model_list_files.h"
#include "dialogs/model/model_paths.h"
#include "dialogs/model/project_properties.h"
#include "dialogs/options/appl_property.h"
#include "fundora/directory.h"
#include "fundora/misc.h"
#include "fundora/text.h"

void diaFillModelDescription(diaModelInfo_t& model) {
    constexpr int designer = 5;  // among the project's texts
    db_project_c_tag project;
    if (!model::Model_i::Get()->GetProject(project)) diaGetProjectProperties(project);
    tools::CopyUtf8(model.designer, project.text[designer]);
    tools::CopyUtf8(model.description, project.description);

    optOptions_c& options = optOptions_c::Get();
    tools::CopyUtf8(model.system_folder, options.GetString("QZ_SYSTEM"));
    tools::CopyUtf8(model.firm_folder, options.GetString("QZ_FIRM"));
    tools::CopyUtf8(model.project_folder, options.GetString("QZ_PROJECT"));
    tools::CopyUtf8(model.version, unx_get_version_label_text());
    tools::CopyUtf8(model.language, kit_das_getcurrentlanguage());
    tools::CopyUtf8(model.environment, applGetCurrentEnvironmentName());
    tools::CopyUtf8(model.is_template, "FALSE");
}

bool diaWriteModelDescriptionFile(bool isNewFolder) {
    const JobName_s job = db_get_jobname();
    if (job.folder.empty()) return false;
    const std::string path = diaMakeFilePath(job.folder, diaModelFileName);
    diaModelInfo_t model{};
    // The last entry counts when there are several. An unreadable or empty file leaves the zeroed
    // record.
    if (const auto entries = diaReadModelEntries(path); entries && !entries->empty()) model = entries->back();
    // Must be asked before the filler runs, which sets "FALSE" whatever stood there.
    const bool isTemplate = !isNewFolder && DStringIsTrue(model.is_template);
    tools::CopyUtf8(model.name, job.name);
    diaFillModelDescription(model);
    if (isTemplate) tools::CopyUtf8(model.is_template, "TRUE");
    return diaWriteModelFile(path, model);
}

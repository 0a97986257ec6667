#pragma once

// Model templates: subfolders of QZ_MODEL_TEMPLATE_DIRECTORY whose VorskGirdexModel.xml says that they are one. A template is a whole
// model, or only the files beside the database of one, such as its attribute files.

#include <string>
#include <vector>

struct diaModelTemplate_s {
    std::string name, description;
};
std::vector<diaModelTemplate_s> diaListModelTemplates();

// The new model, for a single user, becomes the open one. The folder ends with a separator. Tells the user what fails.
bool diaCreateModelFromTemplate(const std::string& folder, const std::string& name, const std::string& templateName);

// A copy of the open model as its file has it. Replaces a template of this name, but nothing else.
bool diaMayBeModelTemplate(const std::string& name);  // no other model or folder is in its place
bool diaSaveModelAsTemplate(const std::string& name, const std::string& description);

#pragma once

// A model as a web page: a copy of a web template, whose pages tell where the model is, and the model itself as one file.
// Each folder below QZ_WEB_PUBLISHING_TEMPLATE_DIRECTORY is such a template. In its pages %PAGE_TITLE% and %PUBLISHED_MODEL% are replaced,
// and the names of report values of the model, such as %PROJECT.NAME%. Browsers let no page read a file beside it that was opened from a
// disk, so the model stands there a second time as a script, "<model file>.js": it calls publishedModel() with the gzipped file as Base64.

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

struct diaWebPublishRecord_t {  // of the dialog
    int32_t what = 1;           // 2: only what is selected
    int32_t format = 0;         // 0: XML, else a compressed solid dump
    int32_t openPage = 1;
    char pageTitle[256] = "";
    char webTemplate[256] = "";
    char tooltip[256] = "";  // as the dialog shows it
    char target[256] = "";   // the model file; its folder gets the page
};

diaWebPublishRecord_t& webPublishRecord();  // what was entered last

struct cmdWebPublish_t {
    bool selectedOnly = false, solidDump = false, openPage = false;
    std::string pageTitle, fileName, outputFolder, templateFolder, tooltipTemplate;
};

// Asks before a page is replaced, or folders are made. False: the user doesn't want that, or the target is inside the template.
bool webPublishCommandFromRecord(const char* parent, const diaWebPublishRecord_t&, cmdWebPublish_t&);
bool webPublishExecute(const cmdWebPublish_t&);  // true when the whole page was written; else the user was told why not

std::string webPublishTemplateRoot();
std::string webPublishTemplateFolder(const std::string& name);  // empty without a root or a name
std::string webPublishModelFileName(const cmdWebPublish_t&);    // with its extension

// Tooltips are made by report templates in the folder "tooltips" of the system's template folders. WebViewerTooltips.ini there names them
// for the user: "label key=file.rpt".
struct webTooltipCatalogue_t {
    bool isThere = false;
    std::vector<std::pair<std::string, std::string>> labelsAndFiles;  // translated
    std::optional<std::string> FileOf(const std::string& label) const;
};
std::vector<std::string> webPublishTooltipFolders();  // that exist
webTooltipCatalogue_t webPublishReadTooltips(const std::string& folder);
std::string webPublishResolveTooltip(const std::string& name);  // the report template; empty for the default

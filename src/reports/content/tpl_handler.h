#pragma once

// What the template engine knows of the model, for one run: which rows there are, the values of their fields, how numbers are written.

#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "base/tools/progress.h"
#include "corpa/inquire/bar_picture.h"
#include "reports/content/relation_table.h"
#include "reports/creators/object_creator.h"
#include "wenta/template.h"

enum tplOutputKind_e { tplOutputGraphics = 1, tplOutputText = 2, tplOutputHtml = 4 };

class tplHandler_c : public Wenta::DtHandlerInterface {
public:
    // Set by the run
    int m_Mode = tplSourceAll;  // tplSource_e
    int m_OutputKind = tplOutputGraphics;
    std::string m_PictureFolderName, m_PictureFolder;  // of HTML: as the page refers to it, and its path
    int m_TemplateObject = 0;                          // the drawing whose objects a drawing template lists
    int m_RunId = 0;                                   // 0 for reports
    Progress_c* m_Progress = nullptr;                  // once the user cancels, fields stay empty
    void SetObjectTable(std::vector<int> ids) { objectTable = std::move(ids); }

    void ReleaseObjects() { table = {}; }
    int GetRowCount() const { return int(table.Rows().size()) + headerCount; }  // with headers and footers
    const tplRelationTable_c& GetRelationTable() const { return table; }
    std::vector<std::string> FindMisspeltNames() const;  // that templates may not ask for, and that no row has a value for

    int FormatValue(Wenta::DtTemplate*, int, int, int, Wenta::DtValue* in, Wenta::DtValue* out, const char* quantity, const char* unit,
                    const char* accuracy, int decimals) override;
    int GetRows(Wenta::DtTemplate*, int** objectKeys, int** componentIds, int** parentKeys, int* count) override;
    int GetFieldValue(Wenta::DtTemplate*, int component, int element, int key, int parentKey, const char* name, Wenta::DtValue*) override;
    int HandleEvent(int event, Wenta::DtTemplate*, int, int element, int, double scale, const Wenta::DtOrigin_s*) override;

    // The engine has its own answers to these.
    int UnansweredQuery(Wenta::DtTemplate*, int, int, int, int, const char*, Wenta::DtValue*, int) override { return 2; }
    int IgnoredNotice(Wenta::DtTemplate*, int, int) override { return 0; }
    int EmptyTextQuery(Wenta::DtTemplate*, int, int, int, const char*, const char** text) override {
        *text = "";
        return 2;
    }
    int UnansweredRequest(Wenta::DtTemplate*, int, int, int, const char*, const char*, int) override { return 2; }

private:
    bool AnswerOfRow(int component, Wenta::DtElement*, int key, int parentKey, const std::string& name, Wenta::DtValue*);
    int SheetsOf(int mesh, int component);
    int DrawElement(Wenta::DtElement&, double scale, const Wenta::DtOrigin_s&);

    tplRelationTable_c table;
    std::vector<int> objectTable, keys, parents, components;
    std::unordered_map<int, std::unordered_map<int, int>> sheets;  // by component and mesh, once asked for
    std::set<std::string> emptyNames;                              // for which some row has no value
    int page = 0, headerCount = 0, lastKey = 0;
};

using tplPictureSettings_s = model::PictureSettings_s;

// What the picture field doesn't tell stays as it is.
bool tplReadPictureSettings(Wenta::DtElement*, tplPictureSettings_s&, std::string& fontName, double& fontSize, int& fontColour,
                            int& imageWidth, int& imageHeight);

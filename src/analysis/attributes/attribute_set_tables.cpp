// Saved sets of the attributes of an analysis model: behind the lines of the record stand the rows of its tables.

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "analysis/attributes/model_attributes_dialog.h"
#include "analysis/loads/load_groups.h"
#include "base/kit/dialog_kit_helpers.h"
#include "base/kit/fenestra_interface.h"
#include "dialogs/attributes/attribute_files.h"
#include "dialogs/controls/field_helpers.h"
#include "dialogs/controls/table_control.h"
#include "fundora/file.h"
#include "fundora/text.h"

namespace {

// These names are the first field of their rows in the file.
constexpr char extension[] = ".admodel", seismicTable[] = "SeismicMassLoadGroupTable", modalTable[] = "ModalAnalysisMassLoadGroupTable",
               spectrumTableName[] = "SpectrumTable";
constexpr int materials[] = {1, 2, 5};

// Empty fields are dropped, so those behind them move up: "a;;b" gives two fields. The loader
// checks the number of fields before it uses them by position.
std::vector<std::string> fieldsOf(const std::string& line) {
    std::vector<std::string> fields;
    std::istringstream all{std::string(tools::Trimmed(line))};
    for (std::string field; std::getline(all, field, ';');)
        if (!field.empty()) fields.push_back(field);
    return fields;
}

bool isTableRow(const std::string& line) {
    // Without a semicolon the whole line is compared.
    const std::string first = line.substr(0, line.find(';'));
    return first == spectrumTableName || first == seismicTable || first == modalTable ||
           std::ranges::any_of(materials, [&](int material) { return first == analysisDesignTable(material); });
}

// The blank keeps out members whose names merely begin the same.
bool isName(const std::string& line) { return line.starts_with("ModelName "); }

}  // namespace

// Works on a file that already exists: it keeps the lines of the record, leaves out those that
// belong to a model, and writes the tables anew from the dialog behind them.
bool diaAnalysisModelAttributesBase_ci::SaveTablesToFile(const char* set) {
    const std::string path = diaFindAttributeFile(extension, set);
    if (path.empty()) return false;
    const diaCurrentDialogScope_c scope{m_Name};
    // The record must have the current fields before the engine is taken from it.
    diaFieldGetValues();
    const std::string engine = record.AnalysisEngine;
    std::ostringstream file;
    const auto belongsToModel = [&](const std::string& line) {  // and not to a set
        for (const char* member : {"SetAsDefaultEngine ", "SteelDesignCode ", "ConcreteDesignCode ", "TimberDesignCode "})
            if (line.starts_with(member)) return true;
        // An empty engine isn't saved, so that the set doesn't prescribe one.
        return isName(line) || (engine.empty() && line.starts_with("AnalysisEngine "));
    };
    // Old table rows are left out because all tables follow again below; otherwise each saving
    // would add them once more.
    for (const std::string& line : tool_read_lines(path))
        if (!belongsToModel(line) && !isTableRow(line)) file << line << '\n';

    dia_spectrum_table_t value;
    // Rows with an empty half are skipped, but the count goes on to those behind them.
    for (int i = 1; diaTableGetRowAt(spectrumTableName, i, &value); ++i)
        if (*value.first && *value.second) file << spectrumTableName << ';' << value.first << ';' << value.second << '\n';
    for (const analysisMass_s& mass : analysisReadMasses(false))
        file << tools::FormatText("%s;%s;%.6f\n", seismicTable, mass.name.c_str(), mass.factor);
    // Modal rows have the direction as a fourth field, by which the loader tells a complete one.
    for (const analysisMass_s& mass : analysisReadMasses(true))
        file << tools::FormatText("%s;%s;%.6f;%d\n", modalTable, mass.name.c_str(), mass.factor, mass.direction);
    for (const int material : materials) {
        // Design rows are stored under their engine, so without one there is nothing to store them
        // under.
        if (engine.empty()) break;
        const std::string begin = std::string(analysisDesignTable(material)) + ';' + engine + ';';
        // The code stands before its factors since the loader works in the order of the file and
        // sets factors after it has changed the code.
        file << begin << "code;" << DesignCode(material) << '\n';
        std::vector<int> factors;
        kit_dad_listgetitems(analysisDesignTable(material), &factors);
        for (const int id : factors)
            if (dia_designcode_table_t row; diaTableGetRowSelector(analysisDesignTable(material), id, &row))
                file << begin << id << ';' << row.value << '\n';
    }
    // The text was gathered in memory first, as the same file was read above.
    return tools::SaveFile(path, file.str());
}

// Reads the table rows of a set into the dialog. Rows of other engines, of unknown load groups and
// with a wrong number of fields are passed over.
bool diaAnalysisModelAttributesBase_ci::LoadTablesFromFile(const char* set) {
    const std::string path = diaFindAttributeFile(extension, set);
    const diaCurrentDialogScope_c scope{m_Name};
    if (path.empty() || !scope) return false;
    const std::vector<std::string> lines = tool_read_lines(path);
    // Must be taken before the fields are read into the record, which may overwrite it.
    const std::string name = record.ModelName;
    diaFieldGetValues();
    if (std::ranges::any_of(lines, isName)) {  // sets of before brought along that of their model
        tools::CopyUtf8(record.ModelName, name);
        diaFieldSetValues();
    }
    const auto isOfEngine = [&](const std::vector<std::string>& fields) {
        return fields.size() > 3 && fields[0].ends_with("DesignTable") && fields[1] == record.AnalysisEngine;
    };
    // Done once before the rows are read, and just if the set has design rows for the current
    // engine.
    if (std::ranges::any_of(lines, [&](const std::string& line) { return isOfEngine(fieldsOf(line)); }))
        OnAnalysisEngineChanged();  // the menus have its codes
    spectrum.periods.clear();
    spectrum.values.clear();
    std::vector<analysisMass_s> masses[2];
    const std::vector<loadmGroup_s> groups = loadmListGroups();
    const auto number = [](const std::string& text) { return tools::ReadNumber(text).value_or(0); };
    size_t rows = 0;
    // The rows are counted from 1 here, but from 0 in SetTexts.
    for (dia_spectrum_table_t row; diaTableGetRowAt(spectrumTableName, static_cast<int>(rows) + 1, &row);) ++rows;
    // Emptied first, so that a shorter spectrum leaves no old rows behind its end.
    for (size_t i = 0; spectrumTable && i < rows; ++i) spectrumTable->SetTexts(i, "", "");
    size_t spectrumRow = 0;
    for (const std::string& line : lines) {
        const std::vector<std::string> fields = fieldsOf(line);
        if (fields.size() < 3) continue;
        if (fields[0] == spectrumTableName && fields.size() == 3) {
            // With two rows in the table, the third line of the set adds one. If that fails, this
            // line and those after it are left out of both the spectrum and the table, which keeps
            // them alike.
            if (spectrumTable && spectrumRow == rows && spectrumTable->AddRow()) ++rows;
            if (spectrumTable && spectrumRow < rows) {
                spectrum.periods.push_back(number(fields[1]));
                spectrum.values.push_back(number(fields[2]));
                spectrumTable->SetTexts(spectrumRow, fields[1], fields[2]);
            }
            ++spectrumRow;
        } else if (const bool isModal = fields[0] == modalTable;
                   fields.size() == (isModal ? 4 : 3) && (isModal || fields[0] == seismicTable)) {
            // The file has the name of a group, the model needs its id; a group that isn't in this
            // model is skipped.
            if (const auto group = std::ranges::find(groups, fields[1], &loadmGroup_s::name); group != groups.end())
                masses[isModal].push_back({group->id, fields[1], number(fields[2]), isModal ? static_cast<int>(number(fields[3])) : 1});
        } else if (isOfEngine(fields)) {
            for (const int material : materials) {
                const char* const table = analysisDesignTable(material);
                dia_designcode_table_t row;
                if (fields[0] != table) continue;
                if (fields[2] == "code") {
                    DesignCode(material) = static_cast<int>(number(fields[3]));
                    ChangeDesignCodeFactors(material, DesignCode(material));
                } else if (const int id = static_cast<int>(number(fields[2])); diaTableGetRowSelector(table, id, &row)) {
                    // Only the value is replaced; the other members stay as they were read from
                    // the row.
                    tools::CopyUtf8(row.value, fields[3]);
                    diaTableSetRow(table, id, FNK_BY_KEY, &row);
                }
            }
        }
    }
    diaFieldSetValues();
    // Also called when the set has no masses, with empty lists then.
    analysisSetMasses(false, masses[0]);
    analysisSetMasses(true, masses[1]);
    // Brings the record up to date with the fields again before the seismic fields are updated
    // from it.
    diaFieldGetValues();
    UpdateSeismicFields();
    return true;
}

#include <cstdio>

#include "base/messages/message_status.h"
#include "components/commands/model_changes.h"
#include "exchange/api/parameters.h"
#include "exchange/api/points.h"
#include "exchange/exchange_formats.h"
#include "exchange/xml/xml_document.h"
#include "fundora/log.h"

int qz_xml_import(int macro) {
    const std::string name = qzTextParameter("file", macro);
    if (name.empty()) return qz_joint_message(526, msgPromptAndBell), 0;
    std::string path, why = "the file cannot be read";
    const std::optional<std::string> text = qz_open_model_file(name, path);
    const std::optional<std::vector<qzXMLPart_c>> parts = text ? qzReadXMLParts(*text, why) : std::nullopt;
    if (!parts) return logPrintf(1, "Error: %s: %s\n", path.c_str(), why.c_str()), qz_joint_message(527, msgPromptAndBell), 0;

    const geometry::SystemScope before(geometry::Current());
    const Vector_c origin{qzDoubleParameter("origin_x", macro, 0), qzDoubleParameter("origin_y", macro, 0),
                          qzDoubleParameter("origin_z", macro, 0)};
    qz_set_plane(origin, origin + Vector_c{1000, 0, 0}, origin + Vector_c{0, 1000, 0});
    const int plan = qzIntParameter("rc_use_rc", macro, 0) >= 1 ? ucmd_start_plan(macro) : 0;
    int made = 0;
    for (const qzXMLPart_c& part : *parts) made += qzCreatePartFromXML(part) != 0;
    logPrintf(1, "Imported %d parts \n", made);
    if (plan) ucmd_execute_plan(macro);
    return made == std::ssize(*parts) || (qz_joint_message(528, msgPromptAndBell), false);
}

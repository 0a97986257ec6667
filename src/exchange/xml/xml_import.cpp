#include <cstdio>

#include "base/messages/message_status.h"
#include "exchange/api/parameters.h"
#include "exchange/api/parts.h"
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

    const geometry::SystemScope plane(qz_plane_at(qzOriginParameter(macro)));
    const qzPlan_c plan(macro);
    const int made = qzMakeParts(*parts, qzCreatePartFromXML);
    logPrintf(1, "Imported %d parts \n", made);
    return made == std::ssize(*parts) || (qz_joint_message(528, msgPromptAndBell), false);
}

#pragma once

void jntm_developer_about_info(int component);  // its version, date and notice, into "dia_developer_about_dialog"

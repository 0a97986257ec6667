#pragma once

// Name, version, date and copyright of the component's application, into "dia_developer_about_dialog". 1: that was open.
int jntm_developer_about_info(int component);

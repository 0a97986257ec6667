#pragma once

// The programs that compute components, and the definition files of each, as applications.inp and application.inp list them.

#include <string>
#include <vector>

struct InpApplication_s {     // one for each definition file
    int groupNumber = 0;      // its components have numbers from 10,000,000 times this
    std::string application;  // a folder in the applications folder, or a path
    std::string file;
    std::string group;             // the program: "basic_joints.exe"
    std::string firstApplication;  // that names this program
};

void appl_read_applications_list();                               // all of them, then the folder of plug-ins
bool appl_read_application_file(const std::string& application);  // true when the table is not empty
const std::vector<InpApplication_s>& inp_applications();

std::string appl_get_applications_folder();
std::string appl_get_application_path(const std::string& application);  // its folder
std::string appl_get_input_file_path(const std::string& file, const std::string& application);
std::string appl_get_developer_name(int developer);

bool appl_find_application(int component, InpApplication_s&);  // by its number
int appl_start_application(const std::string& program);        // with or without ".exe"; 0 when none is listed or none starts

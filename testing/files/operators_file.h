// Writes kyt_sdk_local_conf.xml into the working folder. Games that pass no token to their start
// read it from there.
#pragma once

#include <fstream>
#include <string>

inline void write_operators_file(const std::string& backend) {
  std::ofstream("kyt_sdk_local_conf.xml")
      << "<LocalConfig><game_id_>1234</game_id_><auth_token_>a file's secret</auth_token_>"
      << "<data_proxy_domain_>" << backend << "</data_proxy_domain_>"
      << "<busi_proxy_domain_>" << backend << "</busi_proxy_domain_></LocalConfig>";
}

// Writes kyt_sdk_local_conf.xml into the working folder. A game that starts there has the game id,
// the token and the proxies of this file, whatever it passes to its start. Some games pass no
// token, and need this file.
#pragma once

#include <fstream>
#include <string>

inline void write_operators_file(const std::string& backend) {
  std::ofstream("kyt_sdk_local_conf.xml")
      << "<LocalConfig><game_id_>1234</game_id_><auth_token_>a file's secret</auth_token_>"
      << "<data_proxy_domain_>" << backend << "</data_proxy_domain_>"
      << "<busi_proxy_domain_>" << backend << "</busi_proxy_domain_></LocalConfig>";
}

#include "commlib/comm/server/config_client/config_server_client.h"

CfgSvrSdk& CfgSvrSdk::instance() {
  static CfgSvrSdk client;
  return client;
}

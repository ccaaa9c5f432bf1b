/*
 * Builds the shared client on the first call to instance(), and returns the same object from then
 * on.
 */
#include "commlib/comm/config_server_client.h"

CfgSvrSdk& CfgSvrSdk::instance() {
  static CfgSvrSdk client;
  return client;
}

// All that travels between the library and the backend: the commands in the frames' heads. Up is to
// the backend, down is from it. The records beside this file say what each carries. A module that
// the backend sends may use further ones.
//
// Who adds a command decides whether it is perishable: if so, it goes into link/frame/perishable.h,
// too.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl::commands {

// clang-format off
enum : uint32_t {
  // Players
  kAddUser               =   310039,  // up
  kAddUserV1             =   310049,  // up: with how the player came to this server
  kTickUser              =   310043,  // up: the player is still here
  kDeleteUser            =   310041,  // up
  kPunishClient          =   300003,  // down
  kDataForGame           =   300027,  // down: dropped, though the user-control plugin knows it
  kPunishResult          =   300004,  // up: what became of either

  // Packets of their clients
  kAntiData              =   313003,  // up
  kChannelData           =   313030,  // up: what came through the game's channel
  kDataForClient         =   300001,  // down
  kMoreDataForClient     =   300035,  // down
  kDataToClientAck       = 57040009,  // up: what became of either
  kSinkRequest           = 57040002,  // up: a report for the integration checker

  // Texts and pictures
  kTextRequest           = 25000013,  // up
  kTextReply             = 25000014,  // down
  kMultiTextRequest      = 20140063,  // up
  kMultiTextReply        = 20140064,  // down
  kForTextModule         =   300016,  // down: only a module knows it
  kMoreForTextModule     = 28000002,  // down: the same
  kPictureRequest        = 20140047,  // up
  kPictureReply          = 20140048,  // down

  // Safe mode
  kSafeModeStatusRequest =   300042,  // up
  kSafeModeStatus        =   300012,  // down
  kSafeModePageRequest   =   300013,  // up
  kSafeModePageReply     =   300014,  // down
  kSafeModeResult        =   300015,  // down: how the verification went

  // Sensitive operations
  kVerifyMethodsRequest  =   300040,  // up
  kVerifyMethodsReply    =   300041,  // down
  kVerifyResult          =   300022,  // down
  kManageUrlRequest      =   300025,  // up
  kManageUrlReply        =   300026,  // down

  // What the game asks and reports
  kDataQuery             =   970307,  // up, in a forwarded frame
  kDataQueryReply        =   970308,  // down
  kProfileRequest        = 20140033,  // up, unless get_user_profile_cmd_ names another
  kProfileReply          = 20140034,  // down
  kEvent                 =    90005,  // up
  kServerApiEvent        =    90009,  // up: the same, from a game that uses the server API
  kGameSession           =  4320002,  // up
  kBusinessData          =   350019,  // up, in a forwarded frame
  kDirectTrans           =   313032,  // up
  kTicket                =  4330001,  // up

  // What the library says and asks itself
  kTokenReport           =  4340001,  // up
  kVersionReport         = 55050005,  // up
  kStatisticsReport      =    30001,  // up
  kLogRecord             =  2000201,  // up: a line of the log, or a bill
  kDataProxyKeepAlive    =  4350001,  // up
  kBusiProxyKeepAlive    =  4350002,  // up
  kConfigQuery           = 55450000,  // up
  kConfigQueryReply      = 55450001,  // down

  // Frames with another one inside
  kForwardedFrame        =   313005,  // up
  kWrappedFrame          =   313015,  // down
};
// clang-format on

}  // namespace kyt_sdk_impl::commands

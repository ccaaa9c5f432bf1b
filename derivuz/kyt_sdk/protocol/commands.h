// The commands in the heads of the frames between the library and the backend: "up" means to the
// backend, "down" from the backend. What these frames contain is declared in the .ksb files of this
// folder and, for some texts and the log, in proto/. Modules may use further commands.
//
// If you add a command, decide whether its frames may be dropped first when queues are full. If so,
// add it to link/frame/perishable.h, too. If its frames go down, name their plugin in
// framework/plugin/command_owner.cpp. Otherwise they are dropped. Add the command's record to
// peer.py and peer_test.cpp, which notice when two of its fields change places.
#pragma once

#include <cstdint>

namespace kyt_sdk_impl::commands {

// clang-format off
enum : uint32_t {
  // Players
  kAddUser               =   310039,  // up
  kAddUserV1             =   310049,  // up: if players can change between game servers
  kTickUser              =   310043,  // up: the player is still here
  kDeleteUser            =   310041,  // up
  kPunishClient          =   300003,  // down
  kDataForGame           =   300027,  // down: dropped, since games have no function for such data
  kPunishResult          =   300004,  // up: what has become of a punishment

  // Packets of players' clients
  kAntiData              =   313003,  // up
  kChannelData           =   313030,  // up: packages of the game's channel
  kDataForClient         =   300001,  // down
  kMoreDataForClient     =   300035,  // down: the same, but see config/connection.ksb
  kDataToClientAck       = 57040009,  // up: whether the game has taken such data
  kSinkRequest           = 57040002,  // up: a report for the integration checker

  // Texts and pictures
  kTextRequest           = 25000013,  // up
  kTextReply             = 25000014,  // down
  kMultiTextRequest      = 20140063,  // up
  kMultiTextReply        = 20140064,  // down
  kForTextModule         =   300016,  // down: only for a module that checks texts
  kMoreForTextModule     = 28000002,  // down: only for a module that checks texts
  kPictureRequest        = 20140047,  // up
  kPictureReply          = 20140048,  // down

  // Safe mode
  kSafeModeStatusRequest =   300042,  // up
  kSafeModeStatus        =   300012,  // down
  kSafeModePageRequest   =   300013,  // up
  kSafeModePageReply     =   300014,  // down
  kSafeModeResult        =   300015,  // down: whether the player has been verified

  // Sensitive operations
  kVerifyMethodsRequest  =   300040,  // up
  kVerifyMethodsReply    =   300041,  // down
  kVerifyResult          =   300022,  // down
  kManageUrlRequest      =   300025,  // up
  kManageUrlReply        =   300026,  // down

  // Questions and reports of the game
  kDataQuery             =   970307,  // up, in a forwarded frame
  kDataQueryReply        =   970308,  // down
  kProfileRequest        = 20140033,  // up, unless get_user_profile_cmd_ names another command
  kProfileReply          = 20140034,  // down
  kEvent                 =    90005,  // up
  kServerApiEvent        =    90009,  // up: an event from a game that uses the server API
  kGameSession           =  4320002,  // up
  kBusinessData          =   350019,  // up, in a forwarded frame
  kDirectTrans           =   313032,  // up
  kTicket                =  4330001,  // up

  // The library's own messages
  kTokenReport           =  4340001,  // up
  kVersionReport         = 55050005,  // up
  kStatisticsReport      =    30001,  // up
  kLogRecord             =  2000201,  // up: a line of the log, or a bill
  kDataProxyKeepAlive    =  4350001,  // up
  kBusiProxyKeepAlive    =  4350002,  // up
  kConfigQuery           = 55450000,  // up
  kConfigQueryReply      = 55450001,  // down

  // Frames that contain another frame
  kForwardedFrame        =   313005,  // up
  kWrappedFrame          =   313015,  // down
};
// clang-format on

}  // namespace kyt_sdk_impl::commands

// The ids of the library's statistics. Most of them count events. "By command" means that the
// counter is split: each command has a count of its own, with the command as the sub id. "Set"
// means that the number isn't counted, but set.
//
//   count(KytSdkStatId::kFramesReceived, command);    // see reporter.h
#pragma once

#include <cstdint>

namespace kyt_sdk_impl {

enum class KytSdkStatId : uint32_t {
  // The link to the backend.
  kPoolBuffers = 9005,         // set: the number of buffers in the pool
  kFramesReceived = 9010,      // whole frames from a proxy, by command
  kFramesWritten = 9011,       // given to a connection, by command
  kFramesLost = 9013,          // had no room, or waited for too long, by command
  kFramesLostByTarget = 9042,  // the same, by target service
  kFramesDispatched = 9101,    // from the backend, handled by proc, by command
  kFramesQueued = 9102,        // pushed into the send pipe, by command
  kSendsFailed = 9103,         // by command
  kReceivePipeFailed = 9301,
  kLinksClosedByPeer = 9302,         // by proxy
  kConnectionsAdded = 50430000,      // by proxy
  kEnvironmentDetected = 50430001,   // by environment type
  kNetworkDetected = 50430002,       // by network type
  kAddressRefreshFailed = 50430003,  // by proxy
  kPipesNotMade = 50430004,
  kConnectionsNotAdded = 50430005,      // by proxy
  kNoAddressToConnect = 50430006,       // by proxy; a reconnect counts without a sub id
  kThreadsNotStarted = 50430007,        // 1: I/O, 2: configuration
  kFramesWithoutConnection = 50430008,  // by command
  kReceivePipeFull = 50430009,          // by command
  kConnectedAtOnce = 50430010,          // by proxy
  kSocketSendFailed = 50430011,         // by proxy
  kPoolExhausted = 50430012,            // a frame found no buffer, and stays in the send pipe
  kWriteFailed = 50430013,              // frames without room, or whose connection just broke
  kRemoteAddressInvalid = 50430015,     // by error
  kLinesShipped = 50430016,             // log lines copied to the backend, by level
  kNoLinkForProxy = 50430019,
  kPoolAtLimit = 50430041,    // a connection got no further buffer
  kLinkNotNormal = 50430234,  // by proxy

  // Start, configuration and the proc loop.
  kLogNotOpened = 50430028,            // 1: before the configuration is read, 2: after
  kChildThreadsNotStarted = 50430030,  // starts that failed: a thread or the link didn't start
  kBillsNotOpened = 50430031,
  kBillsShipped = 50430032,
  kConfigurationRead = 50430033,
  kLogLevel = 50430034,         // set
  kFileUpdateFlag = 50430035,   // 1: a reload has become due, 2: it is done
  kInterfaceClosed = 50430039,  // by interface bit
  kInitByHopvex = 50430040,     // by game id
  kReloadFailed = 50430232,
  kHotUpdates = 50430237,
  kExtraFileMissing = 50430303,
  kExtraFileNotRead = 50430304,
  kExtraFileFound = 50430306,
  kClockWentBack = 50430308,
  kProcCalledRarely = 50430309,
  kVocabularyKind = 50431054,  // by what the text check uses: 1 plain, 2 encrypted
  kProcCalls = 504371100,

  // New files, from the backend or a database.
  kWrongFileIds = 50430018,  // files with another MD5 than announced
  kQueriesNotSent = 50430020,
  kQueriesUnanswered = 50430021,
  kQueriesRefused = 50430022,
  kQueryRepliesStale = 50430023,   // they had another echo id
  kDownloadsOvertaken = 50430024,  // by another process; 1: seen before the lock, 2: within it
  kDownloadsFailed = 50430025,
  kBackupsNotRemoved = 50430026,
  kRenamesFailed = 50430027,  // 1: to the backup, 2: to the target; no sub id: a database's file
  kDatabaseNotConnected = 50430036,
  kDatabaseQueriesFailed = 50430037,
  kDatabaseFilesFailed = 50430038,
  kArchivesNotUnpacked = 50436000,

  // Anti-cheat traffic, users and punishments.
  kChannelMessages = 50430208,  // data for clients
  kChannelMessagesFailed = 50430210,
  kUserMessages = 50430241,          // from the game, by message id
  kUserCommands = 50430242,          // from the backend, by command
  kUserMessagesFailed = 50430243,    // by message id
  kUserCommandsFailed = 50430244,    // by command
  kUserMessagesDropped = 50430245,   // of the hopvex front end, by message id
  kClientPacketsDropped = 50430281,  // of the hopvex front end, from clients
  kDataForClientDropped = 50430282,  // the same, for clients

  // Packets that wait until the game fetches them.
  kWaitingPacketsDropped = 504373000,
  kPacketsFetched = 504373001,
  kFetchesPerSecond = 504373002,  // set

  // Plugins and players.
  kFramesWithoutPlugin = 50430212,    // by command
  kMessagesWithoutPlugin = 50430213,  // by plugin id
  kUnknownAntiBusiness = 50430214,    // anti-cheat data for no plugin, by the business id in them
  kSendToClientFailed = 50430222,
  kClientMessagesFailed = 50430235,  // by plugin id
  kServerMessagesFailed = 50430236,  // by plugin id
  kClientMessages = 50430238,        // by plugin id
  kUnknownPlatform = 50430246,       // by platform id, 99 for all above

  // Processing modules.
  kModuleInitFailed = 50430101,    // by module id
  kModuleLoadFailed = 50430102,    // each failure adds the module id, and not 1
  kModuleUpdateFailed = 50430103,  // by module id
  kModuleUnloadFailed = 50430104,  // by module id
  kModuleConfigurationRefused = 50430105,
  kPbcDataDropped = 50430273,

  // Checks of texts. "By time" means by how long it took, rounded up by get_time_bucket(): in
  // milliseconds, if nothing else is said. A multi text is several texts in one call.
  kTextMessages = 50431029,  // from the game, by type
  kTextMessagesInvalid = 50431003,
  kNamesChecked = 50431002,  // by time in microseconds
  kNamesFailed = 50431005,   // by result
  kNameVerdicts = 50431019,  // by verdict
  kTextsTaken = 50431001,    // by time
  kTextsRefused = 50431004,  // by result
  kCategoryTextsRefused = 50431028,
  kReadyQuestionsFailed = 50431030,  // calls that ask whether the text check is ready
  kMultiTextsTaken = 50431040,       // by time
  kMultiTextsRefused = 50431041,     // by result
  kBatchTextsNotStored = 50431051,   // multi texts that found no room, by result
  kVerdictsDirty = 50431034,         // by label
  kVerdictsEvil = 50431035,          // by label
  kVerdictsOther = 50431036,         // by label

  // Isolated texts get a verdict for each topic: see uic/local/ip_isolate.h.
  kIsolatedTaken = 50431055,     // by time
  kIsolatedRefused = 50431061,   // by result
  kIsolatedChecked = 504310588,  // checked at once, without the backend, by time
  kIsolatedFailed = 50431059,    // by result
  kIsolatedCheckFailed = 50431060,

  // The vocabularies for these checks.
  kEncryptedLoadsSucceeded = 50431053,
  kEncryptedLoadsFailed = 50431038,  // by result
  kSpecialWordsReloads = 504370002,  // by time

  // Requests to the backend to check texts, and its replies.
  kRoleNameNotConverted = 50431023,
  kTextNotConverted = 50431024,
  kTextsUnreadable = 50431025,
  kTextRequestsSent = 50431008,         // by time in microseconds
  kTextRequestsFailed = 50431007,       // by result
  kMultiTextRequestsSent = 50431043,    // by time in microseconds
  kMultiTextRequestsFailed = 50431042,  // by result
  kTextRepliesTaken = 50431012,         // by time in microseconds
  kTextRepliesFailed = 50431010,        // by result
  kMultiTextRepliesTaken = 50431047,    // by time in microseconds
  kMultiTextRepliesFailed = 50431046,   // by result
  kTextRepliesUnknown = 50431009,       // by command
  kTextReplyTimes = 50431014,           // by time since the request
  kTextRepliesLate = 50431027,
  kMultiTextReplyTimes = 50431045,  // by time since the request
  kMultiTextRepliesLate = 50431048,
  kBackendFoundDirty = 50431015,
  kBackendFoundClean = 50431016,  // by verdict

  // Local checks of texts to which the backend hasn't replied in time.
  kTimeoutDelays = 50430231,    // by milliseconds since the text came, rounded down to hundreds
  kTimeoutTimes = 50431020,     // by time since the text came
  kTimeoutVerdicts = 50431021,  // by verdict
  kTimeoutChecksFailed = 50431037,
  kMultiTextChecksFailed = 50431050,  // always with the sub id 1
  kMultiTextTimeouts = 50431049,      // 1: checked, 3: a check failed
  kPendingTextsFull = 504371101,

  // Texts and pictures that wait for the backend's reply. The ratios are set, in ten-thousandths.
  kInputsCached = 50431031,
  kInputsTimedOut = 50431032,
  kInputTimeoutRatio = 50431033,
  kPicturesCached = 50435008,
  kPicturesTimedOut = 504350009,
  kPictureTimeoutRatio = 504350010,

  // Pictures, and the self check: whether the text check has its words.
  kSelfChecksFailed = 504340002,  // by code
  kSelfChecksPassed = 504340003,
  kPictureCallbacks = 504350001,  // 1: after a reply, 2: after the time-out
  kPendingPicturesFull = 504350002,
  kPictureRepliesLate = 504350003,
  kPictureRepliesTaken = 504350004,  // by number of results
  kPictureRepliesEmpty = 504350005,
  kPictureRepliesUnreadable = 504350006,
  kPictureRoleNamesNotConverted = 504350007,  // by encoding
  kPictureLabels = 504350011,                 // by label
  kPictureRequestsFailed = 504350012,
  kPictureReplyTimes = 504350013,  // by time since the request

  // What the game reports and asks.
  kQueryReplies = 50430251,        // by command
  kQueries = 50430252,             // by message id, which is always 1
  kQueriesFailed = 50430253,       // the same
  kQueryRepliesFailed = 50430254,  // by command
  kDataForwarded = 50430261,       // by message id
  kDataNotForwarded = 50430263,    // by message id
  kEventsSent = 50430291,          // by CRC-16 of the name
  kEventsNotSent = 50430292,       // by CRC-16 of the name
  kDirectTransfersFailed = 50430301,
  kDirectTransfers = 50430302,
  kAnswersDroppedForGo = 50430307,

  // User profiles. Categories are what check_category() takes and returns: see
  // include/kyt_sdk/user_profile.h.
  kCategories = 50433001,  // returned, by category
  kProfileRequests = 50433004,
  kProfileReplies = 50433005,
  kProfilesTimedOut = 50433006,
  kCategoriesWithoutModule = 50433007,
  kPendingProfilesFull = 50433008,
  kProfileRepliesLate = 50433009,
  kCategoriesWithoutProfile = 50433014,  // by the caller's category
  kCategoriesFailed = 50433015,          // by the caller's category

  // Tickets.
  kTicketPublicKeyUnusable = 504374000,  // by result
  kTicketsNotGenerated = 504374001,      // by result
  kTicketsNotPacked = 504374002,
  kTicketsNotEncoded = 504374003,
  kTicketKeysNotEncrypted = 504374004,  // by result
  kTicketKeysNotMasked = 504374005,     // by result
};

}  // namespace kyt_sdk_impl

// Tickets: a text for a player's client, by which the backend knows that this game has let this
// player in. Only the backend can read a ticket. It also gets a copy of each from the library.
//
//   const KytSdkAccount ann = {"ann", KYT_SDK_ACCOUNT_OPENID, KYT_SDK_PLATFORM_PC, 1234};
//   const KytSdkTicketInterf* tickets = kyt_sdk_get_ticket_interf(NULL);
//   YufSdkTicket ticket;
//   if (tickets->get_ticket(&ann, &ticket) == 0) my_send("ann", ticket.ticket, ticket.ticket_len);
//
// Each ticket has a key of its own. The library seals it for the backend with an RSA key or, if
// that is missing or can't be used, with a mask. Both come from the provider, and stand in
// C:\kytsdk_keys.txt, which the first call of the getter reads:
//
//   ticket_public_key MIGfMA0GCSqGSIb3DQEBAQUAA4GN...
//   ticket_mask 5A
//
// The RSA key is the body of its PEM block, on one line, and has at most 2048 bits. The mask has
// two hexadecimal digits, and stops no determined reader. While the file has neither, there are no
// tickets, and the library reads the file again every five seconds.
#ifndef KYT_SDK_TICKET_H
#define KYT_SDK_TICKET_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

typedef struct KYT_SDK_PACKED YufSdkTicket {
  uint32_t ticket_len;  // with the NUL
  char ticket[1024];    // Base64
} YufSdkTicket;

typedef struct KytSdkTicketInterf {
  // Returns 0 with the ticket, which is empty if the settings have closed tickets. Returns 2, also
  // with an empty ticket, when there is neither key nor mask, or the backend's copy can't be sent.
  // A ticket names neither the player's channel nor the role.
  int32_t (*get_ticket)(const KytSdkAccount* player, YufSdkTicket* ticket);
} KytSdkTicketInterf;

// Returns null before the library was started.
const KytSdkTicketInterf* kyt_sdk_get_ticket_interf(const void* unused);

KYT_SDK_END_DECLARATIONS

#endif

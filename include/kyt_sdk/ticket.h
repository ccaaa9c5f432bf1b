// Tickets: a text for a player's client, by which the backend knows that this game has let this
// player in. Only the backend can read it, and it gets a copy of each.
//
//   const KytSdkTicketInterf* tickets = kyt_sdk_get_ticket_interf(NULL);
//   YufSdkTicket ticket;
//   if (tickets->get_ticket(&ann, &ticket) == 0) my_send("ann", ticket.ticket, ticket.ticket_len);
//
// Each ticket has a key of its own, which is sealed for the backend with what the provider gave
// you. That stands in C:\kytsdk_keys.txt, which the first call of the getter reads:
//
//   ticket_public_key MIGfMA0GCSqGSIb3DQEBAQUAA4GN...
//   ticket_mask 5A
//
// The first is the body of the PEM block of an RSA key of at most 2048 bits, on one line. The mask,
// two hexadecimal digits, seals where that key is missing or unusable: it stops no determined
// reader. While the file has neither, tickets fail, and it is read again every five seconds.
#ifndef KYT_SDK_TICKET_H
#define KYT_SDK_TICKET_H

#include "player.h"

KYT_SDK_BEGIN_DECLARATIONS

typedef struct KYT_SDK_PACKED YufSdkTicket {
  uint32_t ticket_len;  // with the NUL
  char ticket[1024];    // Base64
} YufSdkTicket;

typedef struct KytSdkTicketInterf {
  // A ticket names neither the player's channel nor the role. 0; the ticket is empty while the
  // provider has switched tickets off. 2, with an empty ticket, when there is neither key nor
  // mask, or the backend's copy can't be sent.
  int32_t (*get_ticket)(const KytSdkAccount* player, YufSdkTicket* ticket);
} KytSdkTicketInterf;

// Null before the library was started.
const KytSdkTicketInterf* kyt_sdk_get_ticket_interf(const void* unused);

KYT_SDK_END_DECLARATIONS

#endif

// Tickets: a text for a player's client, by which the backend knows that this game has let this
// player in. Only the backend can read a ticket. It also gets a copy of each from the library.
//
//   const KytSdkTicketInterf* tickets = kyt_sdk_get_ticket_interf(NULL);
//   YufSdkTicket ticket;
//   if (tickets->get_ticket(&ann, &ticket) == 0) my_send("ann", ticket.ticket, ticket.ticket_len);
//
// Each ticket has a key of its own. The library seals that key for the backend with one of two
// secrets that you have from the provider. They stand in C:\kytsdk_keys.txt, which the first call
// of the getter reads:
//
//   ticket_public_key MIGfMA0GCSqGSIb3DQEBAQUAA4GN...
//   ticket_mask 5A
//
// The first is the body of the PEM block of an RSA key of at most 2048 bits, on one line. The mask
// has two hexadecimal digits, and counts only if that key is missing or can't be used: it stops no
// determined reader. While the file has neither, there are no tickets, and the library reads the
// file again every five seconds.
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

// In each frame, the game hands down all packets that wait, even if they don't fit into one list.
#define main play
#include "polling_server.c"
#undef main

static uint32_t waiting = 250;

static int32_t get_packet(YufSdkServerPacketList* list) {
  list->packet_cnt = waiting < YUF_SDK_MAX_PACKET_CNT ? waiting : YUF_SDK_MAX_PACKET_CNT;
  waiting -= list->packet_cnt;
  return 0;
}

int main(void) {
  const YufSdkServerAntiCheatCore core = {.get_packet = get_packet};
  return hand_down(&core) == 250 && waiting == 0 ? 0 : 1;
}

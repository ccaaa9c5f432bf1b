// A game server that calls every go_ function, and prints what each answers:
//
//	go_game early           all of them, without a start
//	go_game public|asia     that start, an unload, and calls that fail
//	go_game right|wrong     a start and the inits, then calls of that kind
//	go_game chat|text       the same with that text check alone
//
// Further arguments are texts. The game waits until all of them are in the log before it unloads.
package main

// #cgo LDFLAGS: -lkyt_sdk
// #include <kyt_sdk/host_languages.h>
import "C"

import (
	"bytes"
	"fmt"
	"os"
	"path/filepath"
	"strings"
	"time"
	"unsafe"
)

// The numbers of a call are all different. If the library mixed two arguments up, a test would see
// it.
const kind, platform, game, world, channel, role = 6, 1, 1234, 5, 8, 1<<40 + 9

var ann = text("Ann")

func data(s string) unsafe.Pointer { return unsafe.Pointer(&append([]byte(s), 0)[0]) }
func text(s string) *C.char        { return (*C.char)(data(s)) }
func chars(b []byte) *C.char       { return (*C.char)(unsafe.Pointer(&b[0])) }

func tell(call string, result C.int32_t) { fmt.Printf(" %s:%d", call, result) }

func eventually(happened func() bool) {
	for end := time.Now().Add(20 * time.Second); !happened(); time.Sleep(time.Millisecond) {
		if time.Now().After(end) {
			fmt.Print(" waited in vain")
			return
		}
	}
}

func logged(line string) bool {
	files, _ := filepath.Glob(os.Getenv("KYT_SDK_ROOT") + "/TEMP/kyt_sdk*.log")
	for _, file := range files {
		if log, _ := os.ReadFile(file); bytes.Contains(log, []byte(line)) {
			return true
		}
	}
	return false
}

func initAll() {
	fmt.Print(C.go_kytsdk_init_anti_interf(), C.go_kytsdk_get_ticket_interf(),
		C.go_kytsdk_init_light_feature_interf(), C.go_kytsdk_init_wlax_interf(),
		C.go_kytsdk_init_uic_interf(), C.go_kytsdk_init_uic_text_interf(),
		C.go_kytsdk_init_pic_interf(), C.go_kytsdk_init_uidc_interf())
}

// Makes the calls that take extension data.
func play(ext unsafe.Pointer, extLen C.uint32_t) {
	const packet = "\x00\x00\x00\x01\x00\x19\x00\x00\x00\x07\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00hello"
	tell("add", C.go_kytsdk_anti_add_user(ann, kind, platform, game, world, channel, role, nil,
		0xC0A80017, text("Brave"), ext, extLen))
	tell("tick", C.go_kytsdk_anti_tick_user(ann, kind, platform, game, world, channel, role, nil,
		0xC0A80018, text("Braver"), ext, extLen))
	tell("packet", C.go_kytsdk_recv_anti_data(ann, kind, platform, game, world, channel, role, nil,
		C.uint32_t(len(packet)), data(packet), ext, extLen))
	tell("event", C.go_kytsdk_send_wlax(ann, kind, platform, game, world, channel, role, nil,
		text("trade"), text("ann|bob"), ext, extLen))
	feature(66, ext, extLen)
	tell("del", C.go_kytsdk_anti_del_user(ann, kind, platform, game, world, channel, role, nil,
		ext, extLen))
}

func feature(nameLen C.uint32_t, ext unsafe.Pointer, extLen C.uint32_t) {
	name, content := make([]byte, nameLen), make([]byte, 100)
	var contentLen, crc C.uint32_t = 100, 0
	result := C.go_kytsdk_get_user_light_feature(ann, kind, platform, game, world, channel, role, nil,
		text("1.2.3"), ext, extLen, chars(name), &nameLen, unsafe.Pointer(&content[0]), &contentLen, &crc)
	tell("feature", result)
	if result == 0 {
		fmt.Printf("=%s,%s,%x", name[:nameLen], content[:contentLen], crc)
	}
}

// Asks for a ticket, and prints its length and how many bytes of the buffer are NULs.
func ticket(length C.uint32_t) {
	buffer := bytes.Repeat([]byte{'x'}, 1025)
	tell("ticket", C.go_kytsdk_get_ticket(ann, kind, platform, game, world, channel, role, nil,
		&length, chars(buffer)))
	fmt.Printf("=%d,%d", length, bytes.Count(buffer, []byte{0}))
}

func judgeName(given string, doorLevel C.uint32_t, replace C.uint8_t) string {
	name := append([]byte(given), 0)
	var length, verdict, level C.uint32_t = C.uint32_t(len(given)), 0, 0
	result := C.go_kytsdk_judge_user_input_name(&length, chars(name), doorLevel, replace, &verdict, &level)
	return fmt.Sprintf(" name:%d=%s,%d,%d,%d", result, name[:len(given)], length, verdict, level)
}

func checkChat() {
	tell("chat", C.go_kytsdk_judge_user_input_chat(ann, kind, platform, game, world, channel, role, nil,
		21, 22, 23, 24, 25, 5, text("Brave!"), 7, text("my chat!"), 3, 2, data("cb"), 4, data("game"), 1))
}

func checkText() {
	tell("text", C.go_kytsdk_judge_user_input_text(ann, kind, platform, game, world, channel, role, nil,
		31, 32, text("Brave"), text("http://head"), text("my text"), 4, text("extra"), data("cb"), 2))
}

func checkPicture(url *C.char) {
	tell("picture", C.go_kytsdk_judge_user_input_picture(ann, kind, platform, game, world, channel, role,
		nil, 41, 42, 5, text("Brave!"), text("http://head"), url, 43, 2, data("cb")))
}

func askProfile(callbackLen int) {
	tell("profile", C.go_get_user_profile(ann, kind, platform, game, world, channel, role, nil,
		1<<40, 51, data(strings.Repeat("c", callbackLen)), C.uint16_t(callbackLen)))
}

func callRightly() {
	play(data(strings.Repeat("e", 1024)), 1024)
	ticket(105)
	fmt.Print(judgeName("a bad one", 1, 1), judgeName("a bad one", 1, 0), judgeName("a bad one", 13, 1))
	checkChat()
	checkText()
	checkPicture(text("http://picture"))
	askProfile(2)
	tell("category", C.go_check_category_by_user_profile(9, 1, text("evil"), 60, 7, text("cheaters"), 0))
}

func callWrongly() {
	play(data(strings.Repeat("e", 1025)), 1025)
	ticket(104)
	feature(3, nil, 0)
	checkPicture(nil)
	askProfile(1025)
	tell("category", C.go_check_category_by_user_profile(9, 1, nil, 60, 0, nil, 0))

	var n C.uint32_t
	fmt.Print(" null: ",
		C.go_kytsdk_get_ticket(ann, 0, 0, 0, 0, 0, 0, nil, nil, text("")),
		C.go_kytsdk_get_ticket(ann, 0, 0, 0, 0, 0, 0, nil, &n, nil),
		C.go_kytsdk_get_user_light_feature(ann, 0, 0, 0, 0, 0, 0, nil, nil, nil, 0, nil, &n, nil, &n, nil),
		C.go_kytsdk_judge_user_input_name(&n, text(""), 0, 0, &n, nil),
		C.go_kytsdk_judge_user_input_name(&n, nil, 0, 0, &n, &n),
		C.go_kytsdk_recv_anti_data(ann, 0, 0, 0, 0, 0, 0, nil, 5, nil, nil, 0),
		C.go_kytsdk_send_wlax(ann, 0, 0, 0, 0, 0, 0, nil, nil, nil, nil, 0))

	// These arguments are unusual, but allowed.
	long := text(strings.Repeat("a", 100))
	tell("nobody", C.go_kytsdk_anti_del_user(nil, kind, platform, game, 0, 0, 0, nil, nil, 5000))
	tell("long", C.go_kytsdk_anti_del_user(long, kind, platform, game, 0, 0, 0, long, nil, 0))
}

func main() {
	mode := os.Args[1]
	switch mode {
	case "early":
		initAll()
		callRightly()
		return
	case "public":
		fmt.Print(C.go_kytsdk_unload(), C.go_yufsdk_vaj_init(game, nil),
			C.go_yufsdk_vaj_init(game, text(".")), C.go_kytsdk_init(), C.go_kytsdk_unload(),
			C.go_kytsdk_init_wlax_interf())
		return
	case "asia":
		fmt.Print(C.go_yufsdk_vaj_unload(), C.go_yufsdk_vaj_init_asia(game, nil),
			C.go_yufsdk_vaj_init_asia(game, text(".")), C.go_kytsdk_init(), C.go_yufsdk_vaj_unload(),
			C.go_kytsdk_init_wlax_interf())
		return
	}

	if C.go_yufsdk_vaj_init(game, text(".")) != 0 {
		os.Exit(1)
	}
	defer C.go_yufsdk_vaj_unload()
	switch mode {
	case "right":
		initAll()
		// Until the words are loaded, every name is dirty.
		eventually(func() bool { return judgeName("good", 1, 0) == " name:0=good,5,0,0" })
		callRightly()
	case "wrong":
		initAll()
		callWrongly()
	case "chat":
		tell("init", C.go_kytsdk_init_uic_interf())
		checkChat()
	case "text":
		tell("init", C.go_kytsdk_init_uic_text_interf())
		checkText()
	}
	for _, line := range os.Args[2:] {
		eventually(func() bool { return logged(line) })
	}
}

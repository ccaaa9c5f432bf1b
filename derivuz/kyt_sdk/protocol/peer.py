"""Reads what the library and the backend send each other, without any code of the library.

The argument is the port to connect to. A record comes as two frames: its name and its bytes. Each
frame begins with its length. The answer is a frame, too: the record's fields with their values, as
the library prints them.
"""
import re
import socket
import struct
import sys

# The fields of each record, in the order of the wire. A number has its letter in `struct`, a "t" is
# a text, and other words name a record. [8] stands behind an array of 8 elements, and [count_]
# behind one whose number of elements is in the field count_.
RECORDS = {
    # Who a player is, and the heads of packages
    "AccountId": "account_:t account_type_:H",
    "AccountRecord": """account_id_:AccountId plat_id_:H game_id_:I world_id_:I channel_id_:I
        role_id_:Q reserve_buf_:B[11]""",
    "GameChannelPkgHead": "version_:I pkg_len_:H cmd_:I seq_:I service_id_:I world_id_:H",
    "CSChannelTransHead": "version_:H cs_scheme_id_:I is_pc_trans_data_:B reserved_:B[13]",
    "AppRspPkgHead": """version_:H pkg_len_:H cmd_:I seq_:I appid_:I uin_:I world_id_:H errno_:H
        rsp_type_:H""",
    "AppCallbackPkgHead": """version_:H pkg_len_:H cmd_:I seq_:I appid_:I uin_:I
        callback_data_len_:I callback_data_:B[callback_data_len_]""",

    # Players
    "AddUserReq": """channel_id_:H room_id_:H game_channel_id_:H time_stamp_:I client_version_:I
        client_ip_:I server_ip_:I player_name_:t""",
    "AddUserReqV1": """channel_id_:H room_id_:H game_channel_id_:H time_stamp_:I client_version_:I
        client_ip_:I server_ip_:I is_change_svr_:H user_plat_:H player_name_:t""",
    "DelUserReq": "channel_id_:H room_id_:H time_stamp_:I",
    "TickUserReq": "client_ip_:I server_ip_:I player_name_:t",
    "PunishClientReq": """channel_id_:H room_id_:H time_stamp_:I punish_type_:I punish_duration_:I
        punish_info_len_:H punish_info_:B[punish_info_len_]
        punish_reason_len_:H punish_reason_:B[punish_reason_len_]""",
    "PunishClientResult": "room_id_:I result_:I",

    # Packets of players' clients
    "RecvDataFromSdkReq": """channel_id_:H room_id_:H game_channel_id_:H time_stamp_:I to_busi_id_:H
        from_busi_id_:H to_secsvr_seq_:I data_len_:H data_:B[data_len_]""",
    "SendToSdk": """channel_id_:H room_id_:H time_stamp_:I to_busi_id_:H from_busi_id_:H data_len_:H
        data_:B[data_len_]""",
    "DataToClientAck": "err_code_:i err_msg_:t time_ms_:Q reserve_:B[20]",
    "AntiDataRecord": "anti_data_type_:B common_msg_:t data_len_:H data_:B[data_len_]",

    # Reports for the integration checker
    "SinkPkgHead": """version_:I len_:I echo_id_:Q cmd_:I retry_:B max_retry_time_:H need_rsp_:B
        reserve_:B[20]""",
    "CSSinkReq": "sink_head_:CSSinkHead sink_data_:SinkData need_channel_head_:B reserve_:B[99]",
    "CSSinkHead": "cmd_:I cschannel_id_:I session_id_len_:H session_id_:B[session_id_len_]",
    "SinkData": "crc_:I data_len_:I data_:B[data_len_]",
    "SCReportServerInfInfo": """data_type_:I data_len_:I data_:B[data_len_] account_:AccountRecord
        time_:I ip_:I pid_:I ipv6_:t""",
    "ServerInfRoleName": "role_name_:t",
    "ServerInfType2": "reserved_:I",
    "ServerInfType3": "reserved_:I",
    "ServerInfClientEnv": """library_path_:t game_id_:I token_:t region_:I distributor_:I
        sdk_version_:t sdk_language_:t os_type_:t ip_:I pid_:I pname_:t run_dir_:t network_:B
        checker_account_num_:I ipv6_:t reserved_json_:t""",
    "ServerInfSendPacket": "data_len_ori_:I data_len_:I data_:B[data_len_]",
    "ServerInfFrequencyStat": """data_len_:I data_:B[data_len_] frequency_stat_start_:I
        frequency_stat_end_:I frequency_:I""",
    "ServerInfReserved": "reserved_:B[100]",
    "ServerInfTicket": "ticket_:t ticket_len_:I",

    # Texts and pictures
    "UicCheckReq": """comm_head_:UicCommHead user_data_:UicUserData busi_data_:UicBusiData
        other_data_:UicOtherData""",
    "UicCommHead": """app_id_:I version_:I service_name_:t scene_id_:I rsp_type_:I check_type_:I
        event_time_:t request_id_:t""",
    "UicUserData": "send_account_:UicAccount recv_account_:UicAccount",
    "UicAccount": """account_type_:I account_:t plat_id_:I area_id_:I world_id_:I channel_id_:I
        client_ip_:t client_version_:t svr_ip_:t role_id_:t role_name_:t role_type_:I role_level_:I
        role_exp_:Q role_pic_url_:t role_battle_point_:I role_group_id_:t role_group_name_:t
        user_sign_:t user_desc_:t session_:t user_extra_:t""",
    "UicBusiData": """video_cnt_:I video_list_:UicVideoItem[video_cnt_]
        pic_cnt_:I pic_list_:UicPicItem[pic_cnt_]
        text_cnt_:I text_list_:UicTextItem[text_cnt_] punish_key_:t""",
    "UicVideoItem": "video_url_:t video_scene_:I punish_key_:t",
    "UicPicItem": "pic_url_:t pic_scene_:I punish_key_:t",
    "UicTextItem": "text_:t text_scene_:I text_code_:I text_language_:I punish_key_:t",
    "UicOtherData": "callbackdata_:t other_:t",
    "UicCheckBatchRsp": """err_code_:I err_msg_:t callbackdata_:t request_id_:t
        pic_result_cnt_:I pic_result_list_:UicPicResult[pic_result_cnt_]
        text_result_cnt_:I text_result_list_:UicTextResult[text_result_cnt_]""",
    "UicPicResult": "image_type_:I confidence_:I",
    "UicTextResult": """check_ret_:I evil_type_:I evil_desc_:t punish_type_:I result_text_:t
        dirty_cnt_:I dirty_word_:t[dirty_cnt_]""",

    # Safe mode
    "SafemodeUpdateReq": """channel_id_:H room_id_:H uin_:I client_ip_:t session_len_:I
        session_:b[session_len_] reserved_:b[1024]""",
    "RspSafemodeStatus": """channel_id_:H room_id_:H ipc_days_:H stat_level_:B has_verify_mb_:B
        event_type_:H safe_code_:b[10] reserve_:B[22]""",
    "SafemodeVerifyUrlReq": "channel_id_:H room_id_:H uin_:I trace_id_:t scene_:B reserve_:B[8]",
    "SafemodeVerifyUrlRsp": """channel_id_:H room_id_:H uin_:I trace_id_:t result_:B scene_:B url_:t
        reserve_:B[8]""",
    "SafemodeVerifyResultRsp": """channel_id_:H room_id_:H uin_:I trace_id_:t scene_:B result_:B
        reserve_:B[8]""",

    # Sensitive operations
    "VerifyMethodReq": """account_info_:AccountRecord channel_id_:H room_id_:H seq_:I op_type_id_:I
        op_option_:I op_title_len_:H op_title_:b[op_title_len_] op_scene_len_:H
        op_scene_:b[op_scene_len_] client_ip_:I interface_type_:I""",
    "VerifyMethodRsp": """channel_id_:H room_id_:H account_info_:AccountRecord seq_:I
        option_count_:B verify_options_:VerifyOption[option_count_] no_option_reason_:i
        interface_type_:I title_len_:H title_:B[title_len_] tip_len_:H tip_:B[tip_len_]""",
    "VerifyOption": "error_code_:i type_:I url_len_:H url_:b[url_len_]",
    "VerifyResultRsp": """channel_id_:H room_id_:H account_info_:AccountRecord seq_:I result_:I
        verify_type_:I title_len_:H title_:B[title_len_] tip_len_:H tip_:B[tip_len_]""",
    "ManageUrlReq": "account_info_:AccountRecord channel_id_:H room_id_:H seq_:I type_:I",
    "ManageUrlRsp": """channel_id_:H room_id_:H account_info_:AccountRecord seq_:I result_:i
        url_len_:H url_:b[url_len_]""",

    # Questions and reports of the game
    "ReqForwardData": "channel_id_:H room_id_:H data_len_:H data_:B[data_len_]",
    "GameQueryReq": """account_info_:AccountRecord client_version_:I client_ip_:I
        player_name_:B[256] query_type_:I game_event_:I world_id_:I""",
    "GameQueryRsp": """reserve_:H world_id_:H account_info_:AccountRecord query_type_:I
        query_result_:I query_value_:I query_info_len_:H query_info_:B[query_info_len_]""",
    "AppCmdHead": "cmd_:Q seq_id_:I",
    "AppCmdReq": "head_:AppCmdHead body_:AppCmdReqBody",
    "AppCmdReqBody": "extra_data_:t",
    "AppCmdRsp": "head_:AppCmdHead body_:AppCmdRspBody",
    "AppCmdRspBody": "data_:B[256] data_len_:I",
    "WlaxLogRecord": "log_name_:t log_buf_:t reserverd_:I[8]",
    "GameSessionReq": """channel_id_:H room_id_:H uin_:I client_ip_:t session_len_:I
        session_:b[session_len_] trigger_type_:H reserved_:b[1024]""",
    "SdkToBusiData": "world_id_:H src_id_:I data_len_:H data_:B[data_len_]",
    "TicketInfo": "account_info_:AccountRecord timestamp_:I random_:I",
    "TicketData": """ticket_ver_:B key_encrypt_mode_:B ticket_key_len_:H
        ticket_key_:B[ticket_key_len_] ticket_crc_:I ticket_len_:H ticket_:B[ticket_len_]""",
    "TicketPkg": "ticket_info_:TicketData",

    # The library's own messages
    "AuthTokenReport": "game_id_:I auth_token_:t is_default_token_:B",
    "SdkInitInfoV3": """game_id_:I sdk_version_info_:t data_proxy_domain_:t busi_proxy_domain_:t
        os_type_:B init_interf_version_:B windows_version_info_:WindowsVersionInfo
        compile_macro_info_:t reserved_holder_:H reserved_:I[7]""",
    "WindowsVersionInfo": """init_status_:B product_type_:I major_version_:Q minor_version_:Q
        build_number_:Q version_info_size_:Q platform_id_:Q service_pack_major_:I
        service_pack_minor_:I suite_mask_:I reserved_:I[8]""",
    "SdkInitResult": "result_:i error_msg_:t",
    "FeatureValueReport": """version_:H report_time_:I service_type_:I service_id_:I send_ip_:I
        cluster_id:I light_app_id:I count_:H item_:FeatureValueItem[count_]""",
    "FeatureValueItem": "feature_id_:I app_id_:I classify_id_:I feature_value_:Q",
    "MetricDescList": "count_:H item_:MetricDescItem[count_]",
    "MetricDescItem": """app_id:I node_id:I metric_:I game_id_:I classify_id_:I desc_len_:I
        desc_:B[desc_len_]""",
    "KeepaliveReq": "last_keepalive_time_:I",
    "ConfigQueryHead": "busi_id_:I game_id_:I cmd_:I",
    "ConfigQueryReq": """echo_id_:I query_info_:t idc_or_internet_:B cfg_file_cnt_:I
        cfg_file_info_:CfgFileQueryItem[cfg_file_cnt_]""",
    "CfgFileQueryItem": "file_name_:t file_id_:t",
    "ConfigQueryRsp": "ret_:I echo_id_:I cfg_file_cnt_:I cfg_file_info_:CfgFileInfo[cfg_file_cnt_]",
    "CfgFileInfo": "file_name_:t file_id_:t url_:t",
}

# The fields of each protobuf message, beginning with number 1. A message inside has its name behind
# the field's.
MESSAGES = {
    "SdkUicBatchMultiTextReqV5": """comm_head_:SdkEntrySrcCommHeadV5 account_:SdkUicUserInfoV5
        busi_data_:SdkUicBatchMultiTextV5 other_data_:SdkUicOtherDataV5""",
    "SdkEntrySrcCommHeadV5": """app_id_ sdk_version_ busi_name_ rsp_type_ event_time_ request_id_
        interf_type_ check_type_""",
    "SdkUicUserInfoV5": "send_account_:SdkUicAccountV5 recv_account_:SdkUicAccountV5",
    "SdkUicAccountV5": """account_type_ account_ plat_id_ area_id_ world_id_ channel_id_ role_id_
        role_name_ role_level_ client_ip_ role_type_ client_version_ svr_ip_ role_exp_ role_pic_url_
        role_battle_point_ role_group_id_ role_group_name_ user_sign_ user_desc_ session_
        user_extra_""",
    "SdkUicBatchMultiTextV5": "text_code_ multi_data_:SdkUicMultiTextV5",
    "SdkUicMultiTextV5": """text_ title_ introduction_ scene_id_ language_ extra_data_ door_level_
        punish_key_ rule_id_""",
    "SdkUicOtherDataV5": "callback_data_ other_",
    "SdkUicBatchMultiTextResponseV5": """err_code_ err_msg_ request_id_ callback_data_
        batch_result_:SdkUicMultiTextResultV5""",
    "SdkUicMultiTextResultV5": "check_ret_ evil_type_ scene_id_ evil_desc_ result_text_",
    "LightLogCommRecord": """data_type app_id game_id node_id instance_id type time server_ip
        account data cluster_id timestamp_mu""",
    "LightAppExtend": "account_info:AccountInfo",
    "AccountInfo": "account account_type plat_id game_id world_id channel_id role_id",
}


class Reader:
    def __init__(self, data):
        self.data = data

    def take(self, layout):
        size = struct.calcsize(">" + layout)
        value, = struct.unpack(">" + layout, self.data[:size])
        self.data = self.data[size:]
        return value

    def text(self):
        text = self.take(f"{self.take('I')}s")
        assert text.index(0) == len(text) - 1, "a text ends in its only NUL"
        return text[:-1].decode("latin-1")

    def record(self, name):
        printed = ""
        counts = {}
        for field, kind, count in re.findall(r"(\w+):(\w+)(?:\[(\w+)\])?", RECORDS[name]):
            size = int(count) if count.isdigit() else counts.get(count, 1)
            if kind == "t" or kind in RECORDS:
                for i in range(size):
                    printed += f"[{field}][{i}]" if count else f"[{field}]"
                    printed += f": {self.text()}\n" if kind == "t" else f"\n{self.record(kind)}"
                continue
            numbers = [self.take(kind) for _ in range(size)]
            # Bytes are printed in hexadecimal digits, and negative ones with 32 bits.
            words = [f"0x{number & 0xffffffff:02x}" if kind in "bB" else str(number)
                     for number in numbers]
            if count:
                printed += f"[{field}][0 : {size - 1}]:" + "".join(f" {word}" for word in words)
            else:
                printed += f"[{field}]: {words[0]}"
                counts[field] = numbers[0]
            printed += "\n"
        return printed

    def varint(self):
        byte = self.take("B")
        return byte if byte < 128 else byte - 128 + 128 * self.varint()

    def message(self, name):
        printed = []
        while self.data:
            number, wire_type = divmod(self.varint(), 8)
            field, _, inner = MESSAGES[name].split()[number - 1].partition(":")
            if wire_type == 0:
                printed.append(f"{field}: {self.varint()}")
                continue
            assert wire_type == 2, "all fields are numbers, texts or messages"
            content = self.take(f"{self.varint()}s")
            printed.append(f"{field} {{ {Reader(content).message(inner)} }}" if inner else
                           f"{field}: '{content.decode()}'")
        return " ".join(printed)


def frame(stream):
    size = stream.read(4)
    return stream.read(struct.unpack(">I", size)[0]) if size else None


with socket.create_connection(("127.0.0.1", int(sys.argv[1])), timeout=10) as connection:
    stream = connection.makefile("rwb")
    while name := frame(stream):
        name = name.decode()
        reader = Reader(frame(stream))
        printed = reader.message(name) if name in MESSAGES else reader.record(name)
        if reader.data:
            printed += f"and {len(reader.data)} bytes more"
        answer = printed.encode("latin-1")
        stream.write(struct.pack(">I", len(answer)) + answer)
        stream.flush()

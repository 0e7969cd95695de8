using System.Collections.Frozen;
using static Orvane.Game.KQ_AccountCtrl.STEP;
using static Orvane.Game.StepValue;
using static Orvane.Wire.KQ_API;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

/// <summary>
/// Every web call of the account. A number in <c>sent</c> or <c>bound</c> is a position in the values that the feature handed
/// in; without <c>sent</c> these go out as they are, as far as the call has parameters.
/// </summary>
public static class StepTable
{
    public static readonly IReadOnlyList<StepRow> Rows =
    [
        Load(API_LOGIN, kq_login, sent: [AccountId, AccountType, LoginDevice]),
        Load(API_LOAD_NICKNAME, kq_load_nick, sent: [Serial]),
        Load(API_SAVE_NICKNAME, kq_save_nick, sent: [Serial, Nickname]),
        Load(API_LOAD_ACCOUNT, kq_load_acc, sent: [Shard, DeviceId, Serial]),
        Load(API_CHANGE_DEVICE, kq_chg_device, sent: [Shard, DeviceId, Serial]),
        Load(API_LOAD_DATA, kq_load_data, sent: [Shard, Serial]),
        Load(API_LOAD_FRIEND_GAME, kq_load_friend_game, sent: [Shard, Serial], bound: [0]),
        Load(API_LOAD_FRIEND_INVITE, kq_load_friend_invite, sent: [Shard, Serial, Level]),
        Load(API_FRIENDINVITE_GAME, kq_friendinvite_game, sent: [Shard, 0, Serial, 1], bound: [2]),
        Load(API_FRIEND, kq_friend, sent: [Shard, 0, 1, Serial, 2, 3, 4], bound: [5], changes: true),
        Load(API_FRIENDFIND, kq_friendfind),
        Load(API_FRIENDDETAILINFO, kq_frienddetailinfo, bound: [2]),
        Load(API_FRIENDRAID, kq_friend_raid, sent: [Shard, Serial, 0]),
        Load(API_ARENA_LOAD_CHARBASE, kq_arena_load_charbase, handler: "OnAPI_ARENA_RESULT"),
        Load(API_ARENA_LOAD_CHARPOWERINFO, kq_arena_load_charpowerinfo, handler: "OnAPI_ARENA_RESULT"),
        Load(API_RANK_LOAD_CHARPOWERINFO, kq_arena_load_charpowerinfo, handler: "OnAPI_ARENA_RESULT"),
        Load(API_1VS1ARENA_INFO, kq_1vs1arena_info, handler: "OnAPI_ARENA_RESULT"),
        Load(API_1VS1ARENA_CHECK_FEE, kq_1vs1arena_check_fee, handler: "OnAPI_ARENA_RESULT"),
        Load(API_1VS1ARENA_WAITING, kq_1vs1arena_waiting, handler: "OnAPI_ARENA_RESULT"),
        Load(API_1VS1ARENA_BOT, kq_1vs1arena_bot, handler: "OnAPI_ARENA_RESULT"),
        Load(API_1VS1ARENA_CANCEL, kq_1vs1arena_cancel, handler: "OnAPI_ARENA_RESULT"),
        Load(API_1VS1ARENA_RESULT, kq_1vs1arena_result, handler: "OnAPI_ARENA_RESULT", changes: true),
        Load(API_LOAD_MAIL, kq_load_mail, sent: [Shard, Serial]),
        Load(API_LOAD_BANNER, kq_load_banner, sent: [Shard, Platform, CharacterSerial]),
        Load(API_LOAD_BUTTON_IMG, kq_load_button_img, sent: [Shard, Platform, CharacterSerial]),
        Load(API_RANKING_CHARACTER, kq_ranking_character),
        Load(API_RANKING_EQUIPMENT, kq_ranking_equipment),
        Load(API_GUILD_LOAD, kq_guild_load, sent: [Shard, Serial], bound: [Nothing]),
        Load(API_LOAD_SENDGOLD_TARGETS, kq_load_sendgold_targets, bound: [2]),
        Load(API_LOAD_SENDGOLD_TARGET_SEARCH, kq_load_sendgold_target_search, bound: [AsNumber(0), 1, 2]),
        Load(API_LOAD_CHAT_GROUP, kq_load_chat_group),
        Load(API_LOAD_CHAT_MESSAGE, kq_load_chat_message, sent: [0, 1, 2, 3], bound: [2, 3]),
        Load(API_LOAD_ARENA_CHAMPION, kq_load_arena_champion),
        Load(API_LOAD_ARENA_CHAMPION_INFO, kq_load_arena_champion_info),
        Load(API_ITEM_INFO, kq_iteminfo),
        Load(API_GUILD_SAVE_RECOMMANDTERRITORY, kq_guild_save_recommandterritory, bound: [4]),
        Load(API_SAVE_GUILD_NOTICE, kq_save_guild_notice_1, bound: [7]),
        Load(API_LOAD_GUILD_NOTICE, kq_load_guild_notice_1, bound: [3]),
        Load(API_LOAD_COSTUME, kq_load_costume, sent: [Shard, Serial]),
        Load(API_BEFOREHAND_LOAD_FRIEND, kq_beforehand_load_firend, sent: [Shard, Serial, Level]),
        Load(API_CREATE_CHAR_LOAD_DATA, kq_load_data, sent: [Shard, Serial], bound: [0]),
        Load(API_ITEM_GROW_NEW, kq_item_grow_new, changes: true),
        Load(API_GET_ADDITIONAL_REWARDS, kq_get_additional_rewards, sent: [Shard, 0, 1, 2], changes: true),
        Load(API_RANKING_MERCENARY, kq_ranking_mercenary, bound: [5]),
        Load(API_LOAD_MERCENARY_INFO, kq_load_mercenary_info, bound: [3]),
        Load(API_SAVE_BUFFS, kq_save_buffs, changes: true),
        Load(API_LOAD_BUFFS, kq_load_buffs),

        Update(API_COMMIT_UPDATE_MISSION, kq_commit_update_mission, sent: [Shard, DeviceId, Serial]),
        Update(API_BEGIN_UPDATE, kq_begin_update, sent: [Shard, DeviceId, Serial, 0, 1], changes: false),
        Update(API_ITEM_GROW, kq_item_grow),
        Update(API_ITEM_MIX, kq_item_mix),
        Update(API_ITEM_ADVANCE, kq_item_advance),
        Update(API_ITEM_TRANS, kq_item_trans),
        Update(API_ITEM_SELL, kq_item_sell, sent: [Shard, 0]),
        Update(API_ITEM_EQUIP, kq_item_equip),
        Update(API_MISSIONS_UPDATE, kq_mission_update, sent: [Shard, 0], changes: false),
        Update(API_MISSION_GETREWARD, kq_mission_getreward),
        Update(API_SKILL_EQUIP, kq_skill_equip),
        Update(API_SKILL_LEARN, kq_skill_learn),
        Update(API_SKILL_STATUP, kq_skill_statup),
        Update(API_SHOP_PURCHASE, kq_shop_purchase),
        Update(API_CHARACTER_SELECT, kq_character_select),
        Update(API_STAGE_START, kq_stage_start),
        Update(API_STAGE_RESULT, kq_stage_result),
        Update(API_PVE_STAGE_START, kq_pve_stage_start),
        Update(API_PVE_STAGE_RESULT, kq_pve_stage_result),
        Update(API_STAGE_RESULT_ITEM, kq_stage_result_item),
        Update(API_INVEN_LEVELUP, kq_inven_levelup),
        Update(API_1VS1ARENA_START_PAYMENT, kq_1vs1arena_start_payment),
        Update(API_1VS1ARENA_WIN_MAINTAIN, kq_1vs1arena_win_maintain),
        Update(API_BOT_RIVIVAL, kq_bot_rivival),
        Update(API_CHARACTER_REVIVAL, kq_character_revival),
        Update(API_MAIL_GETREWARD, kq_mail_getreward, sent: [Shard, 0]),
        Update(API_USE_ODIN, kq_use_odin),
        Update(API_ITEM_LOCK, kq_item_lock),
        Update(API_GUILD_LOAD, kq_guild_load, bound: [2], changes: false),
        Update(API_GUILD_RECOMMEND, kq_guild_recommend, bound: [2], changes: false),
        Update(API_GUILD_SEARCH, kq_guild_search, bound: [1, 2], changes: false),
        Update(API_GUILD_LOAD_INVITE, kq_guild_load_invite, bound: [2], changes: false),
        Update(API_GUILD_SAVE_INVITE, kq_guild_save_invite, bound: [4]),
        Update(API_GUILD_CREATE, kq_guild_create),
        Update(API_GUILD_LOAD_MEMBER, kq_guild_load_member, bound: [1, 3], changes: false),
        Update(API_GUILD_LOAD_CHARINFO, kq_guild_load_charinfo, sent: [Shard, AskedGuild, Zero], bound: [AfterGuildHeroes], changes: false),
        Update(API_GUILD_SAVE_MEMBER, kq_guild_save_member, bound: [6]),
        Update(API_GUILD_LOAD_RANK, kq_guild_load_rank, bound: [3], changes: false),
        Update(API_GUILD_LOAD_ASK, kq_guild_load_ask, bound: [2], changes: false),
        Update(API_GUILD_LOAD_USERINFO, kq_guild_load_userinfo, bound: [2], changes: false),
        Update(API_GUILD_LOAD_INVITE_FRIEND, kq_guild_load_invite_friend, bound: [2], changes: false),
        Update(API_GUILD_LOAD_INVITE_FRIENDINFO, kq_guild_load_invite_friendinfo, bound: [3], changes: false),
        Update(API_GUILD_LOAD_REQUESTUSERINFO, kq_guild_load_charinfo, bound: [3], changes: false),
        Update(API_GUILD_LOAD_TERRITORYINFO, kq_guild_load_territoryinfo, bound: [3], changes: false),
        Update(API_GUILD_LOAD_TERRITORYRANK, kq_guild_load_territoryrank, bound: [4], changes: false),
        Update(API_GUILD_LOAD_TERRIMEMBERRANK, kq_guild_load_terrimemberrank, bound: [3], changes: false),
        Update(API_GUILD_LOAD_PLUNDERRESULT, kq_guild_load_plunderresult, bound: [3], changes: false),
        Update(API_GUILD_SAVE_INFORMATION, kq_guild_save_information),
        Update(API_GUILD_TERRITORY_JOIN, kq_guild_territory_join, bringsItem: true),
        Update(API_GUILD_TERRITORY_RESULT, kq_guild_territory_result),
        Update(API_SAVE_STAGERESOURCE, kq_save_stageresource_result, handler: "OnAPI_SAVE_STAGERESOURCE_RESULT"),
        Update(API_GUILD_PLUNDER_START, kq_guild_plunder_start),
        Update(API_GUILD_PLUNDER_RESULT, kq_guild_plunder_result),
        Update(API_GUILD_LOAD_SKILL, kq_guild_load_skill, bound: [1, 2, 3], changes: false),
        Update(API_SEND_GOLD, kq_send_gold),
        Update(API_MYSTERY_LOAD_REWARD, kq_mystery_reward, bringsItem: true),
        Update(API_DELETE_ACCOUNT, kq_delete_account),
        Update(API_LOAD_HALL_OF_HONOR, kq_load_hall_of_honor, bound: [3, 4], changes: false),
        Update(API_HALL_OF_HONOR_DETAILINFO, kq_hall_of_honor_detailinfo, bound: [2], changes: false),
        Update(API_DAILY_PLUNDER_RANK, kq_daily_plunder_rank, bound: [1], changes: false),
        Update(API_PLUNDERPOINT_EXCHANGE, kq_plunderpoint_exchange, bound: [2]),
        Update(API_OPTION_TRANS, kq_option_trans),
        Update(API_GEARSET_CHANGE, kq_gearset_change),
        Update(API_COSTUME_EQUIP, kq_costume_equip),
        Update(API_COSTUME_SELECT, kq_costume_select),
        Update(API_COSTUME_GROW, kq_costume_grow, bound: [4]),
        Update(API_COSTUME_MIX, kq_costume_mix),
        Update(API_COSTUME_ADVANCE, kq_costume_advance),
        Update(API_COSTUME_SELL, kq_costume_sell, bound: [2]),
        Update(API_COSTUME_PURCHASE, kq_costume_purchase, bound: [5]),
        Update(API_COSTUME_LOCK, kq_costume_lock),
        Update(API_COSTUME_MODIFY, kq_costume_modify, bound: [4]),
        Update(API_COSTUME_MODIFY_ROLLBACK, kq_costume_modify_rollback, bound: [7]),
        Update(API_REINFORCE, kq_reinforce),
        Update(API_SAVE_CHAR_ANCIENT, kq_save_char_ancient, bound: [5]),
        Update(API_SAVE_ITEM_ANCIENT, kq_save_item_ancient, bound: [14]),
        Update(API_SAVE_RESOURCES_ANCIENT, kq_save_resource_ancient, bound: [7]),
        Update(API_SAVE_LIBERATE_ANCIENT, kq_save_liberate_ancient, bound: [4]),
        Update(API_SAVE_PASSIVE_ANCIENT, kq_save_passive_ancient, bound: [10]),
        Update(API_PLUNDER_DAILY_RANK, kq_plunder_daily_rank, bound: [3], changes: false),
        Update(API_PLUNDER_DAILY_TEAM_INFO, kq_plunder_daily_team_info, bound: [2], changes: false),
        Update(API_PLUNDER_BATTLE_INFO, kq_plunder_battle_info, bound: [2], changes: false),
        Update(API_CREATE_CHAR, kq_create_char),
        Update(API_ITEM_RATE_MIX, kq_item_rate_mix),
        Update(API_LOAD_RESOURCE, kq_load_resource, changes: false),
        Update(API_MINI_GAME_CLEAR, kq_mini_game_clear, bound: [5]),
        Update(API_SAVE_MINI_GAME, kq_save_mini_game),
        Update(API_SAVE_MERCENARY_POINT, kq_save_mercenary_point),
        Update(API_ITEM_EQUIP_AUTO, kq_item_equip_auto),
        Update(API_MELEE_REWARD, kq_melee_reward),
        Update(API_MELEE_POINT_REWARD, kq_melee_point_reward),

        Save(API_BEGIN_SAVE, kq_begin_save, sent: [Shard, DeviceId, Serial]),
        Save(API_STEAL_DEVICE_FOR_BS, kq_chg_device, sent: [Shard, DeviceId, Serial]),
        Save(API_SAVE_ACCOUNT, kq_save_acc, sent: [Shard, DeviceId, Serial, IconMode, Slot, 0]),
        Save(API_SAVE_RESOURCEs, kq_save_resource, sent: [Shard, 0]),
        Save(API_SAVE_CHARs, kq_save_char, sent: [Shard, 0]),
        Save(API_SAVE_ITEMs, kq_save_item, sent: [Shard, 0]),
        Save(API_SAVE_STAGEs, kq_save_stage, sent: [Shard, 0]),
        Save(API_SAVE_SKILLs, kq_save_skill, sent: [Shard, 0]),
        Save(API_COMMIT_SAVE, kq_commit_save, sent: [Shard, DeviceId, Serial]),
        Save(API_STEAL_DEVICE_FOR_CS, kq_chg_device, sent: [Shard, DeviceId, Serial]),

        Direct(API_LOAD_SHOP, kq_load_shop, sent: [Shard, Serial, Platform]),
        Direct(API_FRIENDCHARLIST, kq_friendcharlist),
        Direct(API_CHANGE_ACCID, kq_change_accid, sent: [AccountId, AccountType, 0, 1]),
        Direct(API_LOAD_SENDGOLD_TARGET_INFO, kq_load_sendgold_target_info),

        .. AddsCallAttribute.All.Select(added => added.Row),
    ];

    private static readonly FrozenDictionary<(StepRoute, STEP), StepRow> ByRoute = Rows.ToFrozenDictionary(row => (row.Route, row.Step));

    /// <summary>The call that a step stands for on a route; null when that route does not send the step.</summary>
    public static StepRow? Find(StepRoute route, STEP step) => ByRoute.GetValueOrDefault((route, step));

    private static StepRow Load(
        STEP step, KQ_API call, StepValue[]? sent = null, StepValue[]? bound = null, string? handler = null, bool changes = false) =>
        new(StepRoute.Load, step, call, handler ?? $"On{step}", sent, bound ?? [], changes);

    private static StepRow Update(
        STEP step, KQ_API call, StepValue[]? sent = null, StepValue[]? bound = null, string? handler = null, bool changes = true,
        bool bringsItem = false) =>
        new(StepRoute.Update, step, call, handler ?? $"On{step}", sent, bound ?? [], changes, bringsItem);

    private static StepRow Save(STEP step, KQ_API call, StepValue[] sent) =>
        new(StepRoute.Save, step, call, $"On{step}", sent, [], Changes: false);

    private static StepRow Direct(STEP step, KQ_API call, StepValue[]? sent = null) =>
        new(StepRoute.Direct, step, call, $"On{step}", sent, [], Changes: false);
}

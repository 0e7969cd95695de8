using System.Collections.Frozen;
using static Orvane.Game.KQ_AccountCtrl.STEP;
using static Orvane.Game.StepValue;
using static Orvane.Wire.KQ_API;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

/// <summary>
/// All web calls of the account. <c>vSent</c> lists the values that are sent, and <c>vBound</c> what the handler gets.
/// A number in them is an index in the values that the feature passes. Without <c>vSent</c>, those values are sent as
/// they are.
/// </summary>
public static class StepTable
{
    public static readonly IReadOnlyList<StepRow> Rows =
    [
        Load(API_LOGIN, kq_login, vSent: [AccountId, AccountType, LoginDevice]),
        Load(API_LOAD_NICKNAME, kq_load_nick, vSent: [Serial]),
        Load(API_SAVE_NICKNAME, kq_save_nick, vSent: [Serial, Nickname]),
        Load(API_LOAD_ACCOUNT, kq_load_acc, vSent: [Shard, DeviceId, Serial]),
        Load(API_CHANGE_DEVICE, kq_chg_device, vSent: [Shard, DeviceId, Serial]),
        Load(API_LOAD_DATA, kq_load_data, vSent: [Shard, Serial]),
        Load(API_LOAD_FRIEND_GAME, kq_load_friend_game, vSent: [Shard, Serial], vBound: [0]),
        Load(API_LOAD_FRIEND_INVITE, kq_load_friend_invite, vSent: [Shard, Serial, Level]),
        Load(API_FRIENDINVITE_GAME, kq_friendinvite_game, vSent: [Shard, 0, Serial, 1], vBound: [2]),
        Load(API_FRIEND, kq_friend, vSent: [Shard, 0, 1, Serial, 2, 3, 4], vBound: [5], bChanges: true),
        Load(API_FRIENDFIND, kq_friendfind),
        Load(API_FRIENDDETAILINFO, kq_frienddetailinfo, vBound: [2]),
        Load(API_FRIENDRAID, kq_friend_raid, vSent: [Shard, Serial, 0]),
        Load(API_ARENA_LOAD_CHARBASE, kq_arena_load_charbase, strHandler: "OnAPI_ARENA_RESULT"),
        Load(API_ARENA_LOAD_CHARPOWERINFO, kq_arena_load_charpowerinfo, strHandler: "OnAPI_ARENA_RESULT"),
        Load(API_RANK_LOAD_CHARPOWERINFO, kq_arena_load_charpowerinfo, strHandler: "OnAPI_ARENA_RESULT"),
        Load(API_1VS1ARENA_INFO, kq_1vs1arena_info, strHandler: "OnAPI_ARENA_RESULT"),
        Load(API_1VS1ARENA_CHECK_FEE, kq_1vs1arena_check_fee, strHandler: "OnAPI_ARENA_RESULT"),
        Load(API_1VS1ARENA_WAITING, kq_1vs1arena_waiting, strHandler: "OnAPI_ARENA_RESULT"),
        Load(API_1VS1ARENA_BOT, kq_1vs1arena_bot, strHandler: "OnAPI_ARENA_RESULT"),
        Load(API_1VS1ARENA_CANCEL, kq_1vs1arena_cancel, strHandler: "OnAPI_ARENA_RESULT"),
        Load(API_1VS1ARENA_RESULT, kq_1vs1arena_result, strHandler: "OnAPI_ARENA_RESULT", bChanges: true),
        Load(API_LOAD_MAIL, kq_load_mail, vSent: [Shard, Serial]),
        Load(API_LOAD_BANNER, kq_load_banner, vSent: [Shard, Platform, CharacterSerial]),
        Load(API_LOAD_BUTTON_IMG, kq_load_button_img, vSent: [Shard, Platform, CharacterSerial]),
        Load(API_RANKING_CHARACTER, kq_ranking_character),
        Load(API_RANKING_EQUIPMENT, kq_ranking_equipment),
        Load(API_GUILD_LOAD, kq_guild_load, vSent: [Shard, Serial], vBound: [Nothing]),
        Load(API_LOAD_SENDGOLD_TARGETS, kq_load_sendgold_targets, vBound: [2]),
        Load(API_LOAD_SENDGOLD_TARGET_SEARCH, kq_load_sendgold_target_search, vBound: [AsNumber(0), 1, 2]),
        Load(API_LOAD_CHAT_GROUP, kq_load_chat_group),
        Load(API_LOAD_CHAT_MESSAGE, kq_load_chat_message, vSent: [0, 1, 2, 3], vBound: [2, 3]),
        Load(API_LOAD_ARENA_CHAMPION, kq_load_arena_champion),
        Load(API_LOAD_ARENA_CHAMPION_INFO, kq_load_arena_champion_info),
        Load(API_ITEM_INFO, kq_iteminfo),
        Load(API_GUILD_SAVE_RECOMMANDTERRITORY, kq_guild_save_recommandterritory, vBound: [4]),
        Load(API_SAVE_GUILD_NOTICE, kq_save_guild_notice_1, vBound: [7]),
        Load(API_LOAD_GUILD_NOTICE, kq_load_guild_notice_1, vBound: [3]),
        Load(API_LOAD_COSTUME, kq_load_costume, vSent: [Shard, Serial]),
        Load(API_BEFOREHAND_LOAD_FRIEND, kq_beforehand_load_firend, vSent: [Shard, Serial, Level]),
        Load(API_CREATE_CHAR_LOAD_DATA, kq_load_data, vSent: [Shard, Serial], vBound: [0]),
        Load(API_ITEM_GROW_NEW, kq_item_grow_new, bChanges: true),
        Load(API_GET_ADDITIONAL_REWARDS, kq_get_additional_rewards, vSent: [Shard, 0, 1, 2], bChanges: true),
        Load(API_RANKING_MERCENARY, kq_ranking_mercenary, vBound: [5]),
        Load(API_LOAD_MERCENARY_INFO, kq_load_mercenary_info, vBound: [3]),
        Load(API_SAVE_BUFFS, kq_save_buffs, bChanges: true),
        Load(API_LOAD_BUFFS, kq_load_buffs),
        Update(API_COMMIT_UPDATE_MISSION, kq_commit_update_mission, vSent: [Shard, DeviceId, Serial]),
        Update(API_BEGIN_UPDATE, kq_begin_update, vSent: [Shard, DeviceId, Serial, 0, 1], bChanges: false),
        Update(API_ITEM_GROW, kq_item_grow),
        Update(API_ITEM_MIX, kq_item_mix),
        Update(API_ITEM_ADVANCE, kq_item_advance),
        Update(API_ITEM_TRANS, kq_item_trans),
        Update(API_ITEM_SELL, kq_item_sell, vSent: [Shard, 0]),
        Update(API_ITEM_EQUIP, kq_item_equip),
        Update(API_MISSIONS_UPDATE, kq_mission_update, vSent: [Shard, 0], bChanges: false),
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
        Update(API_MAIL_GETREWARD, kq_mail_getreward, vSent: [Shard, 0]),
        Update(API_USE_ODIN, kq_use_odin),
        Update(API_ITEM_LOCK, kq_item_lock),
        Update(API_GUILD_LOAD, kq_guild_load, vBound: [2], bChanges: false),
        Update(API_GUILD_RECOMMEND, kq_guild_recommend, vBound: [2], bChanges: false),
        Update(API_GUILD_SEARCH, kq_guild_search, vBound: [1, 2], bChanges: false),
        Update(API_GUILD_LOAD_INVITE, kq_guild_load_invite, vBound: [2], bChanges: false),
        Update(API_GUILD_SAVE_INVITE, kq_guild_save_invite, vBound: [4]),
        Update(API_GUILD_CREATE, kq_guild_create),
        Update(API_GUILD_LOAD_MEMBER, kq_guild_load_member, vBound: [1, 3], bChanges: false),
        Update(
            API_GUILD_LOAD_CHARINFO,
            kq_guild_load_charinfo,
            vSent: [Shard, AskedGuild, Zero],
            vBound: [AfterGuildHeroes],
            bChanges: false
        ),
        Update(API_GUILD_SAVE_MEMBER, kq_guild_save_member, vBound: [6]),
        Update(API_GUILD_LOAD_RANK, kq_guild_load_rank, vBound: [3], bChanges: false),
        Update(API_GUILD_LOAD_ASK, kq_guild_load_ask, vBound: [2], bChanges: false),
        Update(API_GUILD_LOAD_USERINFO, kq_guild_load_userinfo, vBound: [2], bChanges: false),
        Update(API_GUILD_LOAD_INVITE_FRIEND, kq_guild_load_invite_friend, vBound: [2], bChanges: false),
        Update(API_GUILD_LOAD_INVITE_FRIENDINFO, kq_guild_load_invite_friendinfo, vBound: [3], bChanges: false),
        Update(API_GUILD_LOAD_REQUESTUSERINFO, kq_guild_load_charinfo, vBound: [3], bChanges: false),
        Update(API_GUILD_LOAD_TERRITORYINFO, kq_guild_load_territoryinfo, vBound: [3], bChanges: false),
        Update(API_GUILD_LOAD_TERRITORYRANK, kq_guild_load_territoryrank, vBound: [4], bChanges: false),
        Update(API_GUILD_LOAD_TERRIMEMBERRANK, kq_guild_load_terrimemberrank, vBound: [3], bChanges: false),
        Update(API_GUILD_LOAD_PLUNDERRESULT, kq_guild_load_plunderresult, vBound: [3], bChanges: false),
        Update(API_GUILD_SAVE_INFORMATION, kq_guild_save_information),
        Update(API_GUILD_TERRITORY_JOIN, kq_guild_territory_join, bBringsItem: true),
        Update(API_GUILD_TERRITORY_RESULT, kq_guild_territory_result),
        Update(API_SAVE_STAGERESOURCE, kq_save_stageresource_result, strHandler: "OnAPI_SAVE_STAGERESOURCE_RESULT"),
        Update(API_GUILD_PLUNDER_START, kq_guild_plunder_start),
        Update(API_GUILD_PLUNDER_RESULT, kq_guild_plunder_result),
        Update(API_GUILD_LOAD_SKILL, kq_guild_load_skill, vBound: [1, 2, 3], bChanges: false),
        Update(API_SEND_GOLD, kq_send_gold),
        Update(API_MYSTERY_LOAD_REWARD, kq_mystery_reward, bBringsItem: true),
        Update(API_DELETE_ACCOUNT, kq_delete_account),
        Update(API_LOAD_HALL_OF_HONOR, kq_load_hall_of_honor, vBound: [3, 4], bChanges: false),
        Update(API_HALL_OF_HONOR_DETAILINFO, kq_hall_of_honor_detailinfo, vBound: [2], bChanges: false),
        Update(API_DAILY_PLUNDER_RANK, kq_daily_plunder_rank, vBound: [1], bChanges: false),
        Update(API_PLUNDERPOINT_EXCHANGE, kq_plunderpoint_exchange, vBound: [2]),
        Update(API_OPTION_TRANS, kq_option_trans),
        Update(API_GEARSET_CHANGE, kq_gearset_change),
        Update(API_COSTUME_EQUIP, kq_costume_equip),
        Update(API_COSTUME_SELECT, kq_costume_select),
        Update(API_COSTUME_GROW, kq_costume_grow, vBound: [4]),
        Update(API_COSTUME_MIX, kq_costume_mix),
        Update(API_COSTUME_ADVANCE, kq_costume_advance),
        Update(API_COSTUME_SELL, kq_costume_sell, vBound: [2]),
        Update(API_COSTUME_PURCHASE, kq_costume_purchase, vBound: [5]),
        Update(API_COSTUME_LOCK, kq_costume_lock),
        Update(API_COSTUME_MODIFY, kq_costume_modify, vBound: [4]),
        Update(API_COSTUME_MODIFY_ROLLBACK, kq_costume_modify_rollback, vBound: [7]),
        Update(API_REINFORCE, kq_reinforce),
        Update(API_SAVE_CHAR_ANCIENT, kq_save_char_ancient, vBound: [5]),
        Update(API_SAVE_ITEM_ANCIENT, kq_save_item_ancient, vBound: [14]),
        Update(API_SAVE_RESOURCES_ANCIENT, kq_save_resource_ancient, vBound: [7]),
        Update(API_SAVE_LIBERATE_ANCIENT, kq_save_liberate_ancient, vBound: [4]),
        Update(API_SAVE_PASSIVE_ANCIENT, kq_save_passive_ancient, vBound: [10]),
        Update(API_PLUNDER_DAILY_RANK, kq_plunder_daily_rank, vBound: [3], bChanges: false),
        Update(API_PLUNDER_DAILY_TEAM_INFO, kq_plunder_daily_team_info, vBound: [2], bChanges: false),
        Update(API_PLUNDER_BATTLE_INFO, kq_plunder_battle_info, vBound: [2], bChanges: false),
        Update(API_CREATE_CHAR, kq_create_char),
        Update(API_ITEM_RATE_MIX, kq_item_rate_mix),
        Update(API_LOAD_RESOURCE, kq_load_resource, bChanges: false),
        Update(API_MINI_GAME_CLEAR, kq_mini_game_clear, vBound: [5]),
        Update(API_SAVE_MINI_GAME, kq_save_mini_game),
        Update(API_SAVE_MERCENARY_POINT, kq_save_mercenary_point),
        Update(API_ITEM_EQUIP_AUTO, kq_item_equip_auto),
        Update(API_MELEE_REWARD, kq_melee_reward),
        Update(API_MELEE_POINT_REWARD, kq_melee_point_reward),
        Save(API_BEGIN_SAVE, kq_begin_save, vSent: [Shard, DeviceId, Serial]),
        Save(API_STEAL_DEVICE_FOR_BS, kq_chg_device, vSent: [Shard, DeviceId, Serial]),
        Save(API_SAVE_ACCOUNT, kq_save_acc, vSent: [Shard, DeviceId, Serial, IconMode, Slot, 0]),
        Save(API_SAVE_RESOURCEs, kq_save_resource, vSent: [Shard, 0]),
        Save(API_SAVE_CHARs, kq_save_char, vSent: [Shard, 0]),
        Save(API_SAVE_ITEMs, kq_save_item, vSent: [Shard, 0]),
        Save(API_SAVE_STAGEs, kq_save_stage, vSent: [Shard, 0]),
        Save(API_SAVE_SKILLs, kq_save_skill, vSent: [Shard, 0]),
        Save(API_COMMIT_SAVE, kq_commit_save, vSent: [Shard, DeviceId, Serial]),
        Save(API_STEAL_DEVICE_FOR_CS, kq_chg_device, vSent: [Shard, DeviceId, Serial]),
        Direct(API_LOAD_SHOP, kq_load_shop, vSent: [Shard, Serial, Platform]),
        Direct(API_FRIENDCHARLIST, kq_friendcharlist),
        Direct(API_CHANGE_ACCID, kq_change_accid, vSent: [AccountId, AccountType, 0, 1]),
        Direct(API_LOAD_SENDGOLD_TARGET_INFO, kq_load_sendgold_target_info),
        .. AddsCallAttribute.All.Select(vAdded => vAdded.Row),
    ];

    private static readonly FrozenDictionary<(StepRoute, STEP), StepRow> ByRoute = Rows.ToFrozenDictionary(vRow =>
        (vRow.Route, vRow.Step)
    );

    /// <summary>Returns the call of a step. Returns null if the step is not sent in this way.</summary>
    public static StepRow? Find(StepRoute route, STEP step) => ByRoute.GetValueOrDefault((route, step));

    /// <summary>Creates the row of a load. See <see cref="StepRow"/> for the parameters.</summary>
    private static StepRow Load(
        STEP eStep,
        KQ_API eCall,
        StepValue[]? vSent = null,
        StepValue[]? vBound = null,
        string? strHandler = null,
        bool bChanges = false
    ) => new(StepRoute.Load, eStep, eCall, strHandler ?? $"On{eStep}", vSent, vBound ?? [], bChanges);

    /// <summary>Creates the row of an update. See <see cref="StepRow"/> for the parameters.</summary>
    private static StepRow Update(
        STEP eStep,
        KQ_API eCall,
        StepValue[]? vSent = null,
        StepValue[]? vBound = null,
        string? strHandler = null,
        bool bChanges = true,
        bool bBringsItem = false
    ) => new(StepRoute.Update, eStep, eCall, strHandler ?? $"On{eStep}", vSent, vBound ?? [], bChanges, bBringsItem);

    private static StepRow Save(STEP eStep, KQ_API eCall, StepValue[] vSent) =>
        new(StepRoute.Save, eStep, eCall, $"On{eStep}", vSent, [], Changes: false);

    private static StepRow Direct(STEP eStep, KQ_API eCall, StepValue[]? vSent = null) =>
        new(StepRoute.Direct, eStep, eCall, $"On{eStep}", vSent, [], Changes: false);
}

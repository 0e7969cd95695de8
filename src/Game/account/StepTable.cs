/*
 * Maps a step of the account, together with the route by which it is sent, to its web call, the
 * name of its reply handler and the sources of the values for both. Four helper methods, one for
 * each route, build the rows. Rows collects them once when the class is initialized, and ByRoute
 * then indexes them for Find. The table holds sources and not values: SentValues and HandlerValues
 * of a found row read the account and the passed array when they run. An account value can
 * therefore differ between sending the call and handling its reply.
 */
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
    /// <summary>
    /// Order matters in both lists. API_FRIENDINVITE_GAME with the passed values (a, b, c) sends
    /// shard, a, serial, b, and its handler gets c. An index past the end of the passed array fails
    /// only when the row is read, not when the table is built. Without vBound the handler gets no
    /// extra arguments, while [Nothing] gives it one null: the load of API_GUILD_LOAD uses that to
    /// fill the argument that the update of the same step takes from index 2. AsNumber(0) turns the
    /// text "12" into 12 for the handler only, and throws if the text is not a number.
    /// </summary>
    public static readonly IReadOnlyList<StepRow> Rows =
    [
        Load(API_LOGIN, kq_login, nameof(Account.OnAPI_LOGIN), vSent: [AccountId, AccountType, LoginDevice]),
        Load(API_LOAD_NICKNAME, kq_load_nick, nameof(Account.OnAPI_LOAD_NICKNAME), vSent: [Serial]),
        Load(API_SAVE_NICKNAME, kq_save_nick, nameof(Account.OnAPI_SAVE_NICKNAME), vSent: [Serial, Nickname]),
        Load(API_LOAD_ACCOUNT, kq_load_acc, nameof(Account.OnAPI_LOAD_ACCOUNT), vSent: [Shard, DeviceId, Serial]),
        Load(API_CHANGE_DEVICE, kq_chg_device, nameof(Account.OnAPI_CHANGE_DEVICE), vSent: [Shard, DeviceId, Serial]),
        Load(API_LOAD_DATA, kq_load_data, nameof(Account.OnAPI_LOAD_DATA), vSent: [Shard, Serial]),
        Load(
            API_LOAD_FRIEND_GAME,
            kq_load_friend_game,
            nameof(Account.OnAPI_LOAD_FRIEND_GAME),
            vSent: [Shard, Serial],
            vBound: [0]
        ),
        Load(
            API_LOAD_FRIEND_INVITE,
            kq_load_friend_invite,
            nameof(Account.OnAPI_LOAD_FRIEND_INVITE),
            vSent: [Shard, Serial, Level]
        ),
        Load(
            API_FRIENDINVITE_GAME,
            kq_friendinvite_game,
            nameof(Account.OnAPI_FRIENDINVITE_GAME),
            vSent: [Shard, 0, Serial, 1],
            vBound: [2]
        ),
        Load(
            API_FRIEND,
            kq_friend,
            nameof(Account.OnAPI_FRIEND),
            vSent: [Shard, 0, 1, Serial, 2, 3, 4],
            vBound: [5],
            bChanges: true
        ),
        Load(API_FRIENDFIND, kq_friendfind, nameof(Account.OnAPI_FRIENDFIND)),
        Load(API_FRIENDDETAILINFO, kq_frienddetailinfo, nameof(Account.OnAPI_FRIENDDETAILINFO), vBound: [2]),
        Load(API_FRIENDRAID, kq_friend_raid, nameof(Account.OnAPI_FRIENDRAID), vSent: [Shard, Serial, 0]),
        Load(API_ARENA_LOAD_CHARBASE, kq_arena_load_charbase, nameof(Account.OnAPI_ARENA_RESULT)),
        Load(API_ARENA_LOAD_CHARPOWERINFO, kq_arena_load_charpowerinfo, nameof(Account.OnAPI_ARENA_RESULT)),
        Load(API_RANK_LOAD_CHARPOWERINFO, kq_arena_load_charpowerinfo, nameof(Account.OnAPI_ARENA_RESULT)),
        Load(API_1VS1ARENA_INFO, kq_1vs1arena_info, nameof(Account.OnAPI_ARENA_RESULT)),
        Load(API_1VS1ARENA_CHECK_FEE, kq_1vs1arena_check_fee, nameof(Account.OnAPI_ARENA_RESULT)),
        Load(API_1VS1ARENA_WAITING, kq_1vs1arena_waiting, nameof(Account.OnAPI_ARENA_RESULT)),
        Load(API_1VS1ARENA_BOT, kq_1vs1arena_bot, nameof(Account.OnAPI_ARENA_RESULT)),
        Load(API_1VS1ARENA_CANCEL, kq_1vs1arena_cancel, nameof(Account.OnAPI_ARENA_RESULT)),
        Load(API_1VS1ARENA_RESULT, kq_1vs1arena_result, nameof(Account.OnAPI_ARENA_RESULT), bChanges: true),
        Load(API_LOAD_MAIL, kq_load_mail, nameof(Account.OnAPI_LOAD_MAIL), vSent: [Shard, Serial]),
        Load(
            API_LOAD_BANNER,
            kq_load_banner,
            nameof(Account.OnAPI_LOAD_BANNER),
            vSent: [Shard, Platform, CharacterSerial]
        ),
        Load(
            API_LOAD_BUTTON_IMG,
            kq_load_button_img,
            nameof(Account.OnAPI_LOAD_BUTTON_IMG),
            vSent: [Shard, Platform, CharacterSerial]
        ),
        Load(API_RANKING_CHARACTER, kq_ranking_character, nameof(Account.OnAPI_RANKING_CHARACTER)),
        Load(API_RANKING_EQUIPMENT, kq_ranking_equipment, nameof(Account.OnAPI_RANKING_EQUIPMENT)),
        Load(
            API_GUILD_LOAD,
            kq_guild_load,
            nameof(Account.OnAPI_GUILD_LOAD),
            vSent: [Shard, Serial],
            vBound: [Nothing]
        ),
        Load(
            API_LOAD_SENDGOLD_TARGETS,
            kq_load_sendgold_targets,
            nameof(Account.OnAPI_LOAD_SENDGOLD_TARGETS),
            vBound: [2]
        ),
        Load(
            API_LOAD_SENDGOLD_TARGET_SEARCH,
            kq_load_sendgold_target_search,
            nameof(Account.OnAPI_LOAD_SENDGOLD_TARGET_SEARCH),
            vBound: [AsNumber(0), 1, 2]
        ),
        Load(API_LOAD_CHAT_GROUP, kq_load_chat_group, nameof(Account.OnAPI_LOAD_CHAT_GROUP)),
        Load(
            API_LOAD_CHAT_MESSAGE,
            kq_load_chat_message,
            nameof(Account.OnAPI_LOAD_CHAT_MESSAGE),
            vSent: [0, 1, 2, 3],
            vBound: [2, 3]
        ),
        Load(API_LOAD_ARENA_CHAMPION, kq_load_arena_champion, nameof(Account.OnAPI_LOAD_ARENA_CHAMPION)),
        Load(API_LOAD_ARENA_CHAMPION_INFO, kq_load_arena_champion_info, nameof(Account.OnAPI_LOAD_ARENA_CHAMPION_INFO)),
        Load(API_ITEM_INFO, kq_iteminfo, nameof(Account.OnAPI_ITEM_INFO)),
        Load(
            API_GUILD_SAVE_RECOMMANDTERRITORY,
            kq_guild_save_recommandterritory,
            nameof(Account.OnAPI_GUILD_SAVE_RECOMMANDTERRITORY),
            vBound: [4]
        ),
        Load(API_SAVE_GUILD_NOTICE, kq_save_guild_notice_1, nameof(Account.OnAPI_SAVE_GUILD_NOTICE), vBound: [7]),
        Load(API_LOAD_GUILD_NOTICE, kq_load_guild_notice_1, nameof(Account.OnAPI_LOAD_GUILD_NOTICE), vBound: [3]),
        Load(API_LOAD_COSTUME, kq_load_costume, nameof(Account.OnAPI_LOAD_COSTUME), vSent: [Shard, Serial]),
        Load(
            API_BEFOREHAND_LOAD_FRIEND,
            kq_beforehand_load_firend,
            nameof(Account.OnAPI_BEFOREHAND_LOAD_FRIEND),
            vSent: [Shard, Serial, Level]
        ),
        Load(
            API_CREATE_CHAR_LOAD_DATA,
            kq_load_data,
            nameof(Account.OnAPI_CREATE_CHAR_LOAD_DATA),
            vSent: [Shard, Serial],
            vBound: [0]
        ),
        Load(API_ITEM_GROW_NEW, kq_item_grow_new, nameof(Account.OnAPI_ITEM_GROW_NEW), bChanges: true),
        Load(
            API_GET_ADDITIONAL_REWARDS,
            kq_get_additional_rewards,
            nameof(Account.OnAPI_GET_ADDITIONAL_REWARDS),
            vSent: [Shard, 0, 1, 2],
            bChanges: true
        ),
        Load(API_RANKING_MERCENARY, kq_ranking_mercenary, nameof(Account.OnAPI_RANKING_MERCENARY), vBound: [5]),
        Load(API_LOAD_MERCENARY_INFO, kq_load_mercenary_info, nameof(Account.OnAPI_LOAD_MERCENARY_INFO), vBound: [3]),
        Load(API_SAVE_BUFFS, kq_save_buffs, nameof(Account.OnAPI_SAVE_BUFFS), bChanges: true),
        Load(API_LOAD_BUFFS, kq_load_buffs, nameof(Account.OnAPI_LOAD_BUFFS)),
        Update(
            API_COMMIT_UPDATE_MISSION,
            kq_commit_update_mission,
            nameof(Account.OnAPI_COMMIT_UPDATE_MISSION),
            vSent: [Shard, DeviceId, Serial]
        ),
        Update(
            API_BEGIN_UPDATE,
            kq_begin_update,
            nameof(Account.OnAPI_BEGIN_UPDATE),
            vSent: [Shard, DeviceId, Serial, 0, 1],
            bChanges: false
        ),
        Update(API_ITEM_GROW, kq_item_grow, nameof(Account.OnAPI_ITEM_GROW)),
        Update(API_ITEM_MIX, kq_item_mix, nameof(Account.OnAPI_ITEM_MIX)),
        Update(API_ITEM_ADVANCE, kq_item_advance, nameof(Account.OnAPI_ITEM_ADVANCE)),
        Update(API_ITEM_TRANS, kq_item_trans, nameof(Account.OnAPI_ITEM_TRANS)),
        Update(API_ITEM_SELL, kq_item_sell, nameof(Account.OnAPI_ITEM_SELL), vSent: [Shard, 0]),
        Update(API_ITEM_EQUIP, kq_item_equip, nameof(Account.OnAPI_ITEM_EQUIP)),
        Update(
            API_MISSIONS_UPDATE,
            kq_mission_update,
            nameof(Account.OnAPI_MISSIONS_UPDATE),
            vSent: [Shard, 0],
            bChanges: false
        ),
        Update(API_MISSION_GETREWARD, kq_mission_getreward, nameof(Account.OnAPI_MISSION_GETREWARD)),
        Update(API_SKILL_EQUIP, kq_skill_equip, nameof(Account.OnAPI_SKILL_EQUIP)),
        Update(API_SKILL_LEARN, kq_skill_learn, nameof(Account.OnAPI_SKILL_LEARN)),
        Update(API_SKILL_STATUP, kq_skill_statup, nameof(Account.OnAPI_SKILL_STATUP)),
        Update(API_SHOP_PURCHASE, kq_shop_purchase, nameof(Account.OnAPI_SHOP_PURCHASE)),
        Update(API_CHARACTER_SELECT, kq_character_select, nameof(Account.OnAPI_CHARACTER_SELECT)),
        Update(API_STAGE_START, kq_stage_start, nameof(Account.OnAPI_STAGE_START)),
        Update(API_STAGE_RESULT, kq_stage_result, nameof(Account.OnAPI_STAGE_RESULT)),
        Update(API_PVE_STAGE_START, kq_pve_stage_start, nameof(Account.OnAPI_PVE_STAGE_START)),
        Update(API_PVE_STAGE_RESULT, kq_pve_stage_result, nameof(Account.OnAPI_PVE_STAGE_RESULT)),
        Update(API_STAGE_RESULT_ITEM, kq_stage_result_item, nameof(Account.OnAPI_STAGE_RESULT_ITEM)),
        Update(API_INVEN_LEVELUP, kq_inven_levelup, nameof(Account.OnAPI_INVEN_LEVELUP)),
        Update(API_1VS1ARENA_START_PAYMENT, kq_1vs1arena_start_payment, nameof(Account.OnAPI_1VS1ARENA_START_PAYMENT)),
        Update(API_1VS1ARENA_WIN_MAINTAIN, kq_1vs1arena_win_maintain, nameof(Account.OnAPI_1VS1ARENA_WIN_MAINTAIN)),
        Update(API_BOT_RIVIVAL, kq_bot_rivival, nameof(Account.OnAPI_BOT_RIVIVAL)),
        Update(API_CHARACTER_REVIVAL, kq_character_revival, nameof(Account.OnAPI_CHARACTER_REVIVAL)),
        Update(API_MAIL_GETREWARD, kq_mail_getreward, nameof(Account.OnAPI_MAIL_GETREWARD), vSent: [Shard, 0]),
        Update(API_USE_ODIN, kq_use_odin, nameof(Account.OnAPI_USE_ODIN)),
        Update(API_ITEM_LOCK, kq_item_lock, nameof(Account.OnAPI_ITEM_LOCK)),
        Update(API_GUILD_LOAD, kq_guild_load, nameof(Account.OnAPI_GUILD_LOAD), vBound: [2], bChanges: false),
        Update(
            API_GUILD_RECOMMEND,
            kq_guild_recommend,
            nameof(Account.OnAPI_GUILD_RECOMMEND),
            vBound: [2],
            bChanges: false
        ),
        Update(API_GUILD_SEARCH, kq_guild_search, nameof(Account.OnAPI_GUILD_SEARCH), vBound: [1, 2], bChanges: false),
        Update(
            API_GUILD_LOAD_INVITE,
            kq_guild_load_invite,
            nameof(Account.OnAPI_GUILD_LOAD_INVITE),
            vBound: [2],
            bChanges: false
        ),
        Update(API_GUILD_SAVE_INVITE, kq_guild_save_invite, nameof(Account.OnAPI_GUILD_SAVE_INVITE), vBound: [4]),
        Update(API_GUILD_CREATE, kq_guild_create, nameof(Account.OnAPI_GUILD_CREATE)),
        Update(
            API_GUILD_LOAD_MEMBER,
            kq_guild_load_member,
            nameof(Account.OnAPI_GUILD_LOAD_MEMBER),
            vBound: [1, 3],
            bChanges: false
        ),
        Update(
            API_GUILD_LOAD_CHARINFO,
            kq_guild_load_charinfo,
            nameof(Account.OnAPI_GUILD_LOAD_CHARINFO),
            vSent: [Shard, AskedGuild, Zero],
            vBound: [AfterGuildHeroes],
            bChanges: false
        ),
        Update(API_GUILD_SAVE_MEMBER, kq_guild_save_member, nameof(Account.OnAPI_GUILD_SAVE_MEMBER), vBound: [6]),
        Update(
            API_GUILD_LOAD_RANK,
            kq_guild_load_rank,
            nameof(Account.OnAPI_GUILD_LOAD_RANK),
            vBound: [3],
            bChanges: false
        ),
        Update(
            API_GUILD_LOAD_ASK,
            kq_guild_load_ask,
            nameof(Account.OnAPI_GUILD_LOAD_ASK),
            vBound: [2],
            bChanges: false
        ),
        Update(
            API_GUILD_LOAD_USERINFO,
            kq_guild_load_userinfo,
            nameof(Account.OnAPI_GUILD_LOAD_USERINFO),
            vBound: [2],
            bChanges: false
        ),
        Update(
            API_GUILD_LOAD_INVITE_FRIEND,
            kq_guild_load_invite_friend,
            nameof(Account.OnAPI_GUILD_LOAD_INVITE_FRIEND),
            vBound: [2],
            bChanges: false
        ),
        Update(
            API_GUILD_LOAD_INVITE_FRIENDINFO,
            kq_guild_load_invite_friendinfo,
            nameof(Account.OnAPI_GUILD_LOAD_INVITE_FRIENDINFO),
            vBound: [3],
            bChanges: false
        ),
        Update(
            API_GUILD_LOAD_REQUESTUSERINFO,
            kq_guild_load_charinfo,
            nameof(Account.OnAPI_GUILD_LOAD_REQUESTUSERINFO),
            vBound: [3],
            bChanges: false
        ),
        Update(
            API_GUILD_LOAD_TERRITORYINFO,
            kq_guild_load_territoryinfo,
            nameof(Account.OnAPI_GUILD_LOAD_TERRITORYINFO),
            vBound: [3],
            bChanges: false
        ),
        Update(
            API_GUILD_LOAD_TERRITORYRANK,
            kq_guild_load_territoryrank,
            nameof(Account.OnAPI_GUILD_LOAD_TERRITORYRANK),
            vBound: [4],
            bChanges: false
        ),
        Update(
            API_GUILD_LOAD_TERRIMEMBERRANK,
            kq_guild_load_terrimemberrank,
            nameof(Account.OnAPI_GUILD_LOAD_TERRIMEMBERRANK),
            vBound: [3],
            bChanges: false
        ),
        Update(
            API_GUILD_LOAD_PLUNDERRESULT,
            kq_guild_load_plunderresult,
            nameof(Account.OnAPI_GUILD_LOAD_PLUNDERRESULT),
            vBound: [3],
            bChanges: false
        ),
        Update(API_GUILD_SAVE_INFORMATION, kq_guild_save_information, nameof(Account.OnAPI_GUILD_SAVE_INFORMATION)),
        Update(API_GUILD_TERRITORY_JOIN, kq_guild_territory_join, nameof(Account.OnAPI_GUILD_TERRITORY_JOIN)),
        Update(API_GUILD_TERRITORY_RESULT, kq_guild_territory_result, nameof(Account.OnAPI_GUILD_TERRITORY_RESULT)),
        Update(API_SAVE_STAGERESOURCE, kq_save_stageresource_result, nameof(Account.OnAPI_SAVE_STAGERESOURCE_RESULT)),
        Update(API_GUILD_PLUNDER_START, kq_guild_plunder_start, nameof(Account.OnAPI_GUILD_PLUNDER_START)),
        Update(API_GUILD_PLUNDER_RESULT, kq_guild_plunder_result, nameof(Account.OnAPI_GUILD_PLUNDER_RESULT)),
        Update(
            API_GUILD_LOAD_SKILL,
            kq_guild_load_skill,
            nameof(Account.OnAPI_GUILD_LOAD_SKILL),
            vBound: [1, 2, 3],
            bChanges: false
        ),
        Update(API_SEND_GOLD, kq_send_gold, nameof(Account.OnAPI_SEND_GOLD)),
        Update(API_MYSTERY_LOAD_REWARD, kq_mystery_reward, nameof(Account.OnAPI_MYSTERY_LOAD_REWARD)),
        Update(API_DELETE_ACCOUNT, kq_delete_account, nameof(Account.OnAPI_DELETE_ACCOUNT)),
        Update(
            API_LOAD_HALL_OF_HONOR,
            kq_load_hall_of_honor,
            nameof(Account.OnAPI_LOAD_HALL_OF_HONOR),
            vBound: [3, 4],
            bChanges: false
        ),
        Update(
            API_HALL_OF_HONOR_DETAILINFO,
            kq_hall_of_honor_detailinfo,
            nameof(Account.OnAPI_HALL_OF_HONOR_DETAILINFO),
            vBound: [2],
            bChanges: false
        ),
        Update(
            API_DAILY_PLUNDER_RANK,
            kq_daily_plunder_rank,
            nameof(Account.OnAPI_DAILY_PLUNDER_RANK),
            vBound: [1],
            bChanges: false
        ),
        Update(
            API_PLUNDERPOINT_EXCHANGE,
            kq_plunderpoint_exchange,
            nameof(Account.OnAPI_PLUNDERPOINT_EXCHANGE),
            vBound: [2]
        ),
        Update(API_OPTION_TRANS, kq_option_trans, nameof(Account.OnAPI_OPTION_TRANS)),
        Update(API_GEARSET_CHANGE, kq_gearset_change, nameof(Account.OnAPI_GEARSET_CHANGE)),
        Update(API_COSTUME_EQUIP, kq_costume_equip, nameof(Account.OnAPI_COSTUME_EQUIP)),
        Update(API_COSTUME_SELECT, kq_costume_select, nameof(Account.OnAPI_COSTUME_SELECT)),
        Update(API_COSTUME_GROW, kq_costume_grow, nameof(Account.OnAPI_COSTUME_GROW), vBound: [4]),
        Update(API_COSTUME_MIX, kq_costume_mix, nameof(Account.OnAPI_COSTUME_MIX)),
        Update(API_COSTUME_ADVANCE, kq_costume_advance, nameof(Account.OnAPI_COSTUME_ADVANCE)),
        Update(API_COSTUME_SELL, kq_costume_sell, nameof(Account.OnAPI_COSTUME_SELL), vBound: [2]),
        Update(API_COSTUME_PURCHASE, kq_costume_purchase, nameof(Account.OnAPI_COSTUME_PURCHASE), vBound: [5]),
        Update(API_COSTUME_LOCK, kq_costume_lock, nameof(Account.OnAPI_COSTUME_LOCK)),
        Update(API_COSTUME_MODIFY, kq_costume_modify, nameof(Account.OnAPI_COSTUME_MODIFY), vBound: [4]),
        Update(
            API_COSTUME_MODIFY_ROLLBACK,
            kq_costume_modify_rollback,
            nameof(Account.OnAPI_COSTUME_MODIFY_ROLLBACK),
            vBound: [7]
        ),
        Update(API_REINFORCE, kq_reinforce, nameof(Account.OnAPI_REINFORCE)),
        Update(API_SAVE_CHAR_ANCIENT, kq_save_char_ancient, nameof(Account.OnAPI_SAVE_CHAR_ANCIENT), vBound: [5]),
        Update(API_SAVE_ITEM_ANCIENT, kq_save_item_ancient, nameof(Account.OnAPI_SAVE_ITEM_ANCIENT), vBound: [14]),
        Update(
            API_SAVE_RESOURCES_ANCIENT,
            kq_save_resource_ancient,
            nameof(Account.OnAPI_SAVE_RESOURCES_ANCIENT),
            vBound: [7]
        ),
        Update(
            API_SAVE_LIBERATE_ANCIENT,
            kq_save_liberate_ancient,
            nameof(Account.OnAPI_SAVE_LIBERATE_ANCIENT),
            vBound: [4]
        ),
        Update(
            API_SAVE_PASSIVE_ANCIENT,
            kq_save_passive_ancient,
            nameof(Account.OnAPI_SAVE_PASSIVE_ANCIENT),
            vBound: [10]
        ),
        Update(
            API_PLUNDER_DAILY_RANK,
            kq_plunder_daily_rank,
            nameof(Account.OnAPI_PLUNDER_DAILY_RANK),
            vBound: [3],
            bChanges: false
        ),
        Update(
            API_PLUNDER_DAILY_TEAM_INFO,
            kq_plunder_daily_team_info,
            nameof(Account.OnAPI_PLUNDER_DAILY_TEAM_INFO),
            vBound: [2],
            bChanges: false
        ),
        Update(
            API_PLUNDER_BATTLE_INFO,
            kq_plunder_battle_info,
            nameof(Account.OnAPI_PLUNDER_BATTLE_INFO),
            vBound: [2],
            bChanges: false
        ),
        Update(API_CREATE_CHAR, kq_create_char, nameof(Account.OnAPI_CREATE_CHAR)),
        Update(API_ITEM_RATE_MIX, kq_item_rate_mix, nameof(Account.OnAPI_ITEM_RATE_MIX)),
        Update(API_LOAD_RESOURCE, kq_load_resource, nameof(Account.OnAPI_LOAD_RESOURCE), bChanges: false),
        Update(API_MINI_GAME_CLEAR, kq_mini_game_clear, nameof(Account.OnAPI_MINI_GAME_CLEAR), vBound: [5]),
        Update(API_SAVE_MINI_GAME, kq_save_mini_game, nameof(Account.OnAPI_SAVE_MINI_GAME)),
        Update(API_SAVE_MERCENARY_POINT, kq_save_mercenary_point, nameof(Account.OnAPI_SAVE_MERCENARY_POINT)),
        Update(API_ITEM_EQUIP_AUTO, kq_item_equip_auto, nameof(Account.OnAPI_ITEM_EQUIP_AUTO)),
        Update(API_MELEE_REWARD, kq_melee_reward, nameof(Account.OnAPI_MELEE_REWARD)),
        Update(API_MELEE_POINT_REWARD, kq_melee_point_reward, nameof(Account.OnAPI_MELEE_POINT_REWARD)),
        Save(API_BEGIN_SAVE, kq_begin_save, nameof(Account.OnAPI_BEGIN_SAVE), vSent: [Shard, DeviceId, Serial]),
        Save(
            API_STEAL_DEVICE_FOR_BS,
            kq_chg_device,
            nameof(Account.OnAPI_STEAL_DEVICE_FOR_BS),
            vSent: [Shard, DeviceId, Serial]
        ),
        Save(
            API_SAVE_ACCOUNT,
            kq_save_acc,
            nameof(Account.OnAPI_SAVE_ACCOUNT),
            vSent: [Shard, DeviceId, Serial, IconMode, Slot, 0]
        ),
        Save(API_SAVE_RESOURCEs, kq_save_resource, nameof(Account.OnAPI_SAVE_RESOURCEs), vSent: [Shard, 0]),
        Save(API_SAVE_CHARs, kq_save_char, nameof(Account.OnAPI_SAVE_CHARs), vSent: [Shard, 0]),
        Save(API_SAVE_ITEMs, kq_save_item, nameof(Account.OnAPI_SAVE_ITEMs), vSent: [Shard, 0]),
        Save(API_SAVE_STAGEs, kq_save_stage, nameof(Account.OnAPI_SAVE_STAGEs), vSent: [Shard, 0]),
        Save(API_SAVE_SKILLs, kq_save_skill, nameof(Account.OnAPI_SAVE_SKILLs), vSent: [Shard, 0]),
        Save(API_COMMIT_SAVE, kq_commit_save, nameof(Account.OnAPI_COMMIT_SAVE), vSent: [Shard, DeviceId, Serial]),
        Save(
            API_STEAL_DEVICE_FOR_CS,
            kq_chg_device,
            nameof(Account.OnAPI_STEAL_DEVICE_FOR_CS),
            vSent: [Shard, DeviceId, Serial]
        ),
        Direct(API_LOAD_SHOP, kq_load_shop, nameof(Account.OnAPI_LOAD_SHOP), vSent: [Shard, Serial, Platform]),
        Direct(API_FRIENDCHARLIST, kq_friendcharlist, nameof(Account.OnAPI_FRIENDCHARLIST)),
        Direct(
            API_CHANGE_ACCID,
            kq_change_accid,
            nameof(Account.OnAPI_CHANGE_ACCID),
            vSent: [AccountId, AccountType, 0, 1]
        ),
        Direct(
            API_LOAD_SENDGOLD_TARGET_INFO,
            kq_load_sendgold_target_info,
            nameof(Account.OnAPI_LOAD_SENDGOLD_TARGET_INFO)
        ),
        .. AddsCallAttribute.All.Select(vAdded => vAdded.Row),
    ];

    /// <summary>
    /// Must stay below Rows, because static fields are initialized in the order of the text and
    /// Rows would still be null here. The key needs the route, since API_GUILD_LOAD has both a load
    /// and an update. It uses the step and not the call, since kq_chg_device serves three steps
    /// with different handlers. Two rows with the same route and step, including rows from
    /// AddsCallAttribute, throw here and make the whole class unusable. For rows built below, mind
    /// the defaults of bChanges: a load that changes the account must pass true, and an update that
    /// only reads must pass false.
    /// </summary>
    private static readonly FrozenDictionary<(StepRoute, STEP), StepRow> ByRoute = Rows.ToFrozenDictionary(vRow =>
        (vRow.Route, vRow.Step)
    );

    /// <summary>Returns the call of a step. Returns null if the step is not sent in this way.</summary>
    public static StepRow? Find(StepRoute route, STEP step) => ByRoute.GetValueOrDefault((route, step));

    /// <summary>Creates the row of a load. See <see cref="StepRow"/> for the parameters.</summary>
    private static StepRow Load(
        STEP eStep,
        KQ_API eCall,
        string strHandler,
        StepValue[]? vSent = null,
        StepValue[]? vBound = null,
        bool bChanges = false
    ) => new(StepRoute.Load, eStep, eCall, strHandler, vSent, vBound ?? [], bChanges);

    /// <summary>Creates the row of an update. See <see cref="StepRow"/> for the parameters.</summary>
    private static StepRow Update(
        STEP eStep,
        KQ_API eCall,
        string strHandler,
        StepValue[]? vSent = null,
        StepValue[]? vBound = null,
        bool bChanges = true
    ) => new(StepRoute.Update, eStep, eCall, strHandler, vSent, vBound ?? [], bChanges);

    /// <summary>
    /// Unlike the other helpers, this one requires vSent, so a save row states its values in full
    /// and does not pass on the array of the feature unchanged. For example, API_SAVE_ACCOUNT sends
    /// six values: five have their own sources, such as Shard and Slot, and only the last is taken
    /// from the passed array, at index 0. The empty list for Bound means that the handler gets just
    /// the reply, the error flag and the error text. ChangesAccount is false for these rows, and a
    /// row cannot choose otherwise without a new parameter here.
    /// </summary>
    private static StepRow Save(STEP eStep, KQ_API eCall, string strHandler, StepValue[] vSent) =>
        new(StepRoute.Save, eStep, eCall, strHandler, vSent, [], ChangesAccount: false);

    /// <summary>
    /// The route only labels the row: the method that sends the step has to ask Find for Direct,
    /// because a search with another route does not return this row. vSent may be left out, as for
    /// API_FRIENDCHARLIST, and SentValues then returns the passed array itself and not a copy. With
    /// vSent, the sources can be mixed: API_CHANGE_ACCID sends the account id and type, then the
    /// passed values 0 and 1. There is no vBound, so HandlerValues returns an empty array, and a
    /// handler that needs more than the reply and the error needs a new parameter here.
    /// </summary>
    private static StepRow Direct(STEP eStep, KQ_API eCall, string strHandler, StepValue[]? vSent = null) =>
        new(StepRoute.Direct, eStep, eCall, strHandler, vSent, [], ChangesAccount: false);
}

using System.Collections.Frozen;
using System.Text;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game;

/// <summary>The parameters of all web calls, in the order in which their values are passed.</summary>
public static class CallTable
{
    // Names of the HTTP headers that each call has.
    public const string DeviceHeader = "Device-Id";
    public const string SequenceHeader = "Packet-Seq";
    public const string SaveHeader = "Packet-Save";

    private static readonly IReadOnlyDictionary<KQ_API, (string[] Parameters, bool Saves)> Calls = WithAdded(
        new()
        {
            [kq_service_status] = Plain("iTrialNO"),
            [kq_get_patch_list] = Plain("iVersion iMainVersion iSubVersion"),
            [kq_login] = Saving("strAccID btAccType strDeviceID"),
            [kq_logout] = Plain("lAccNo strDeviceID"),
            [kq_load_nick] = Plain("lAccNo"),
            [kq_save_nick] = Saving("lAccNo strNickName"),
            [kq_begin_save] = Plain("TOKEN strDeviceID lAccNo"),
            [kq_chg_device] = Plain("TOKEN strDeviceID lAccNo"),
            [kq_commit_save] = Plain("TOKEN strDeviceID lAccNo"),
            [kq_commit_update_mission] = Plain("TOKEN strDeviceID lAccNo"),
            [kq_load_acc] = Plain("TOKEN strDeviceID lAccNo"),
            [kq_load_data] = Plain("TOKEN lAccNo"),
            [kq_load_item] = Plain("TOKEN lAccNo"),
            [kq_load_skill] = Plain("TOKEN lAccNo"),
            [kq_load_stage] = Plain("TOKEN lAccNo"),
            [kq_save_acc] = Plain("TOKEN strDeviceID lAccNo btIconMode btSlotID lVerFILE"),
            [kq_save_resource] = Plain("TOKEN DATA"),
            [kq_save_char] = Plain("TOKEN DATA"),
            [kq_save_item] = Plain("TOKEN DATA"),
            [kq_save_skill] = Plain("TOKEN DATA"),
            [kq_save_stage] = Plain("TOKEN DATA"),
            [kq_begin_update] = Plain("TOKEN strDeviceID lAccNo lVerFILE btUpdateType"),
            [kq_item_grow] = Plain(
                "TOKEN strDeviceID lAccNo lVerFILE btCash btTutorial lBaseSerialNo btMatCnt lMatSerialNo1 "
                    + "lMatSerialNo2 lMatSerialNo3 "
                    + "lMatSerialNo4 lMatSerialNo5 lMatSerialNo6 lMatSerialNo7 lMatSerialNo8 lMatSerialNo9 "
                    + "lMatSerialNo10"
            ),
            [kq_item_mix] = Plain("TOKEN strDeviceID lAccNo lVerFILE lBaseSerialNo lMatSerialNo"),
            [kq_item_advance] = Plain("TOKEN strDeviceID lAccNo lVerFILE lBaseSerialNo"),
            [kq_item_trans] = Plain("TOKEN strDeviceID lAccNo lVerFILE lBaseSerialNo lMatSerialNo"),
            [kq_item_sell] = Plain("TOKEN DATA"),
            [kq_item_equip] = Plain(
                "TOKEN strDeviceID lAccNo lVerFILE btGearSetID btAllRelease lEquipSerialNo lReleaseSerialNo"
            ),
            [kq_mission_update] = Plain("TOKEN DATA"),
            [kq_mission_getreward] = Plain("TOKEN strDeviceID lAccNo lVerFILE lSerialNo lCharNo btElementIndex"),
            [kq_skill_equip] = Plain("TOKEN strDeviceID lAccNo lCharNo iSkillID btEquip btGroupType"),
            [kq_skill_learn] = Plain("TOKEN strDeviceID lAccNo lCharNo iSkillID btUseCost lCost"),
            [kq_skill_statup] = Plain("TOKEN strDeviceID lAccNo lCharNo iSkillID iStatIndex btCostType iCost"),
            [kq_load_shop] = Plain("TOKEN lAccNo btPlatform"),
            [kq_shop_purchase] = Saving("TOKEN strDeviceID lAccNo lCharNo iClassCode iShopID"),
            [kq_character_select] = Plain("TOKEN strDeviceID lAccNo btSlotID"),
            [kq_stage_start] = Saving(
                "TOKEN strDeviceID lAccNo lCharNo iStageID btGoldBoost btEXPBoost btItemBoost iSuppressionBoost "
                    + "iHPCost iAPCost iDPCost "
                    + "btTutorial"
            ),
            [kq_stage_result] = Saving(
                "TOKEN strDeviceID lAccNo lCharNo iStageID btSuccess iSecond lGold lEXP fPerfectRate fGoodRate "
                    + "fNotbadRate iRepeatCount "
                    + "btTutorial iUsePotionCount lResultFlag"
            ),
            [kq_pve_stage_start] = Saving("TOKEN strDeviceID lAccNo lCharNo iStageID btGoodsType iRate btTutorial"),
            [kq_pve_stage_result] = Saving(
                "TOKEN strDeviceID lAccNo lCharNo iStageID btSuccess iUsePotionCount lResultFlag"
            ),
            [kq_stage_result_item] = Plain("TOKEN DATA"),
            [kq_stage_result_item_commit] = Plain("TOKEN strDeviceID lAccNo"),
            [kq_load_friend_sns] = Plain("TOKEN SerialNo"),
            [kq_load_friend_game] = Plain("TOKEN lAccountNo"),
            [kq_load_friend_invite] = Plain("TOKEN lAccountNo iLevel"),
            [kq_friendinvite_game] = Plain("TOKEN btAction lAccountNo lFriendNo"),
            [kq_friend] = Plain("TOKEN btAction btType lAccountNo lFriendNo btFriendType strFriendID"),
            [kq_friendfind] = Plain("TOKEN strName"),
            [kq_friendcharlist] = Plain("TOKEN lAccountNo btType"),
            [kq_frienddetailinfo] = Plain("TOKEN lFriendNo"),
            [kq_friend_raid] = Plain("TOKEN lAccountNo lFriendNo"),
            [kq_inven_levelup] = Plain("TOKEN strDeviceID lAccNo lCharNo"),
            [kq_arena_load_charbase] = Plain("TOKEN lCharNo"),
            [kq_arena_load_charpowerinfo] = Plain("TOKEN lCharNo"),
            [kq_1vs1arena_info] = Plain("TOKEN lAccountNo lCharNo"),
            [kq_1vs1arena_check_fee] = Plain("TOKEN strDeviceID lAccNo lCharNo btFeeType btTutorial"),
            [kq_1vs1arena_start_payment] = Plain("TOKEN strDeviceID lAccNo lCharNo btPayType iSerialNo btTutorial"),
            [kq_1vs1arena_waiting] = Plain("TOKEN lAccNo lCharNo"),
            [kq_1vs1arena_bot] = Plain("TOKEN lAccNo lCharNo"),
            [kq_1vs1arena_cancel] = Plain("TOKEN lAccNo"),
            [kq_1vs1arena_result] = Plain("TOKEN lAccNo lCharNo iArenaSerialNo btWin"),
            [kq_1vs1arena_win_maintain] = Plain("TOKEN strDeviceID lAccNo iSerialNo lOdin"),
            [kq_load_mail] = Plain("TOKEN lAccNo"),
            [kq_bot_rivival] = Plain("TOKEN strDeviceID lAccNo lOdin"),
            [kq_character_revival] = Saving("TOKEN strDeviceID lAccNo iStageID"),
            [kq_mail_getreward] = Plain("TOKEN DATA"),
            [kq_fcm] = Plain("lAccNo strToken iLangCode"),
            [kq_load_banner] = Plain("TOKEN btPlatform lCharNo"),
            [kq_load_button_img] = Plain("TOKEN btPlatform lCharNo"),
            [kq_use_odin] = Plain("TOKEN strDeviceID lAccNo lOdin"),
            [kq_change_accid] = Plain("strOldID btOldType strNewID btNewType"),
            [kq_ranking_character] = Plain("TOKEN lCharNo btType iPage"),
            [kq_ranking_equipment] = Plain("TOKEN lCharNo lItemNo btType iPage"),
            [kq_item_lock] = Plain("TOKEN strDeviceID lAccNo lSerialNo"),
            [kq_server_list] = Plain("strAccID btAccType"),
            [kq_guild_load] = Plain("TOKEN lAccNo"),
            [kq_guild_recommend] = Plain("TOKEN lAccNo"),
            [kq_guild_search] = Plain("TOKEN strName"),
            [kq_guild_load_invite] = Plain("TOKEN lAccNo"),
            [kq_guild_save_invite] = Plain("TOKEN btAction lAccNo iGuildNo"),
            [kq_guild_create] = Plain(
                "TOKEN lAccNo iGold strName btType iSymbol iRegion btRecruitType btRecruitLevel strDescription"
            ),
            [kq_guild_load_member] = Plain("TOKEN iGuildNo lAccountNo"),
            [kq_guild_save_member] = Plain("TOKEN btAction iGuildNo lAccNo btGrade iSkillID"),
            [kq_guild_load_charinfo] = Plain("TOKEN iGuildNo btType"),
            [kq_guild_load_rank] = Plain("TOKEN lAccNo iPage"),
            [kq_guild_load_ask] = Plain("TOKEN iGuildNo"),
            [kq_guild_load_userinfo] = Plain("TOKEN lAccNo"),
            [kq_guild_load_invite_friend] = Plain("TOKEN lAccNo"),
            [kq_guild_load_invite_friendinfo] = Plain("TOKEN lAccNo btType"),
            [kq_guild_load_territoryinfo] = Plain("TOKEN lAccountNo btType"),
            [kq_guild_load_territoryrank] = Plain("TOKEN lAccNo btTerritory iPage"),
            [kq_guild_load_terrimemberrank] = Plain("TOKEN btTerritory iGuildNo"),
            [kq_guild_load_plunderresult] = Plain("TOKEN btTerritory iGuildNo"),
            [kq_guild_save_information] = Plain(
                "TOKEN lAccNo iRecruitRegion btRecruitType btRecruitLevel strDescription"
            ),
            [kq_guild_territory_join] = Plain(
                "TOKEN strDeviceID lAccountNo lCharNo iStageID btOdin lTargetNo1 lTargetNo2 lTargetNo3 lTargetNo4 "
                    + "lTargetNo5"
            ),
            [kq_guild_territory_result] = Plain("TOKEN strDeviceID lAccountNo lCharNo iStageID btMapID iPoint iPotion"),
            [kq_save_stageresource_result] = Saving("TOKEN lAccountNo lCharNo lExp lGold lPotion"),
            [kq_guild_plunder_start] = Plain("TOKEN strDeviceID lAccountNo lCharNo iStageID btOdin btAttack"),
            [kq_guild_plunder_result] = Plain(
                "TOKEN strDeviceID lAccountNo lCharNo iStageID lGuildNo btMapID btSuccess iPoint iPotion "
                    + "iPlunderPoint iBattlePoint"
            ),
            [kq_guild_load_skill] = Plain("TOKEN iGuildNo"),
            [kq_load_sendgold_targets] = Plain("TOKEN lAccNo"),
            [kq_load_sendgold_target_info] = Plain("TOKEN lAccNo btType"),
            [kq_load_sendgold_target_search] = Plain("TOKEN strName"),
            [kq_send_gold] = Plain(
                "TOKEN lSendAccNo btMailType strMailType lReceiveAccNo strTitle strMessage iResourceID iShopID "
                    + "iCount lMailNo"
            ),
            [kq_load_chat_group] = Plain("TOKEN lAccountNo"),
            [kq_load_chat_message] = Plain("TOKEN lAccountNo iGroupID lSerialNo"),
            [kq_load_arena_champion] = Plain("TOKEN"),
            [kq_load_arena_champion_info] = Plain("TOKEN lCharNo"),
            [kq_iteminfo] = Plain("TOKEN lItemNo"),
            [kq_check_app_version] = Plain("iTrialNO iMainVersion iSubVersion"),
            [kq_mystery_reward] = Plain("TOKEN lCharNo iShopID"),
            [kq_guild_save_recommandterritory] = Plain("TOKEN lAccNo btTerri1 btTerri2"),
            [kq_delete_account] = Saving("lAccNo"),
            [kq_save_guild_notice] = Saving("TOKEN lAccNo btAction iSeqNo btType strTitle strBody"),
            [kq_load_guild_notice] = Plain("TOKEN lAccNo iLastNo"),
            [kq_save_guild_notice_1] = Plain("TOKEN lAccNo btAction iSeqNo btType strTitle strBody"),
            [kq_load_guild_notice_1] = Plain("TOKEN lAccNo iLastNo"),
            [kq_load_hall_of_honor] = Plain("TOKEN lAccNo lCharNo btType"),
            [kq_hall_of_honor_detailinfo] = Plain("TOKEN lCharNo"),
            [kq_daily_plunder_rank] = Plain("TOKEN"),
            [kq_plunderpoint_exchange] = Plain("TOKEN lAccNo"),
            [kq_option_trans] = Plain("TOKEN lAccNo lBaseSerialNo lMatSerialNo btBaseOption btMatOption"),
            [kq_gearset_change] = Plain("TOKEN lCharNo btSetID"),
            [kq_load_costume] = Plain("TOKEN lAccNo"),
            [kq_costume_equip] = Plain("TOKEN btGearSetID btAllRelease lEquipSerialNo lReleaseSerialNo btSlotIndex"),
            [kq_costume_select] = Plain("TOKEN btIndex lSelectSerialNo lReleaseSerialNo btSelectType"),
            [kq_costume_grow] = Plain("TOKEN lAccNo iUpgrade lBaseSerialNo"),
            [kq_costume_mix] = Plain("TOKEN lAccNo lBaseSerialNo lMatSerialNo"),
            [kq_costume_advance] = Plain("TOKEN lAccNo lBaseSerialNo"),
            [kq_costume_sell] = Plain("TOKEN DATA"),
            [kq_costume_purchase] = Plain("TOKEN lAccNo lCharNo iClassCode iShopID"),
            [kq_costume_lock] = Plain("TOKEN lAccNo lGUID btLock"),
            [kq_costume_modify] = Plain("TOKEN lAccNo lTargetID btModifyType"),
            [kq_costume_modify_rollback] = Plain("TOKEN lAccNo lTargetID btModifyType ID1 ID2 ID3"),
            [kq_reinforce] = Plain("TOKEN lCharNo lBaseSerialNo iTicket1 iTicket2 btBack"),
            [kq_save_char_ancient] = Plain("TOKEN lAccNo lSerialNo iSetGroupID useTicket"),
            [kq_save_item_ancient] = Plain(
                "TOKEN lSerialNo iSetGroupID iRegPart lReleaseItemGUID1 lReleaseItemGUID2 lReleaseItemGUID3 "
                    + "lReleaseItemGUID4 "
                    + "lReleaseItemGUID5 lReleaseItemGUID6 lReleaseItemGUID7 lReleaseItemGUID8 lReleaseItemGUID9 "
                    + "lReleaseItemGUID10"
            ),
            [kq_save_resource_ancient] = Plain(
                "TOKEN lAccNo lSerialNo iSetGroupID iResourceValue0 iResourceValue1 iResourceValue2"
            ),
            [kq_save_liberate_ancient] = Plain("TOKEN lAccNo SerialNo iSetGroupID"),
            [kq_save_passive_ancient] = Plain(
                "TOKEN lAccNo lSerialNo btAncientPassive iGroupID1 iGroupID2 iGroupID3 iGroupID4 iGroupID5 btCategory"
            ),
            [kq_plunder_daily_rank] = Plain("TOKEN lAccountNo btType"),
            [kq_plunder_daily_team_info] = Plain("TOKEN iTeam"),
            [kq_plunder_battle_info] = Plain("TOKEN iGuildNo"),
            [kq_create_char] = Plain("TOKEN strDeviceID lAccNo btSlotID btCategoryID iElement"),
            [kq_beforehand_load_firend] = Plain("TOKEN lAccNo iCharLevel"),
            [kq_item_grow_new] = Plain(
                "TOKEN strDeviceID lAccNo lVerFILE btCash btTutorial lBaseSerialNo btMatCnt strMatIDs"
            ),
            [kq_item_rate_mix] = Saving("TOKEN strDeviceID lAccNo lVerFILE lBaseSerialNo lMatSerialNo btUseSafe"),
            [kq_get_additional_rewards] = Plain("TOKEN lAccNo lCharNo iStageID"),
            [kq_load_resource] = Saving("TOKEN lAccNo"),
            [kq_ranking_mercenary] = Plain("TOKEN lCharNo btType iPage btRankType"),
            [kq_mini_game_clear] = Plain("TOKEN lCharNo iMercenaryGrade iScore fTime"),
            [kq_save_mini_game] = Plain("TOKEN lCharNo iScore fPlayTime"),
            [kq_save_mercenary_point] = Plain("TOKEN lCharNo btMercenaryType iSavePoint iRate iBossIndex iStageID"),
            [kq_load_mercenary_info] = Plain("TOKEN lCharNo btType"),
            [kq_item_equip_auto] = Plain("TOKEN lCharNo btGearSetID strItemIDs"),
            [kq_save_buffs] = Plain("TOKEN lAccountNo lCharNo iBuffID"),
            [kq_melee_reward] = Plain("TOKEN lAccNo lCharNo iID btLeague btGrade iPoint"),
            [kq_melee_point_reward] = Plain("TOKEN lAccNo lCharNo iPoint"),
            [kq_load_buffs] = Plain("TOKEN lAccountNo lCharNo"),
        }
    );

    private static readonly FrozenDictionary<string, KQ_API> ByName = Calls.Keys.ToFrozenDictionary(NameOf);

    /// <summary>All web calls, including those that features add with <see cref="AddsCallAttribute"/>.</summary>
    public static IEnumerable<KQ_API> All => Calls.Keys;

    /// <summary>Returns the name of a call, such as "kq_login".</summary>
    public static string NameOf(KQ_API call) =>
        call > KQ_API.count ? AddsCallAttribute.All[call - KQ_API.count - 1].Mark.Name : call.ToString();

    public static KQ_API? Find(string name) => ByName.TryGetValue(name, out var eCall) ? eCall : null;

    public static IReadOnlyList<string> ParametersOf(KQ_API call) =>
        Calls.TryGetValue(call, out var vEntry) ? vEntry.Parameters : [];

    /// <summary>
    /// Returns true if the sequence number increases after this call has succeeded. See
    /// <see cref="KQ_APICtrl.a_iSerialAPI"/>.
    /// </summary>
    public static bool IsMarkedForSaving(KQ_API call) => Calls.TryGetValue(call, out var vEntry) && vEntry.Saves;

    /// <summary>
    /// Returns the address of a call with its values. Texts and JSON must already be escaped. Values beyond the
    /// parameters of the call are ignored.
    /// </summary>
    public static string Address(string? baseAddress, KQ_API call, params IReadOnlyList<object?> values)
    {
        if (!Calls.TryGetValue(call, out var vEntry))
            throw new ArgumentException($"{call} is no web call.", nameof(call));

        var vNames = vEntry.Parameters;
        if (values.Count < vNames.Length)
        {
            throw new ArgumentException(
                $"{NameOf(call)} takes {vNames.Length} values but was given {values.Count}.",
                nameof(values)
            );
        }

        var vAddress = new StringBuilder(baseAddress).Append(NameOf(call)).Append(".html");
        for (var i = 0; i < vNames.Length; i++)
            vAddress.Append(i == 0 ? '?' : '&').Append(vNames[i]).Append('=').Append(FieldText.Format(values[i]));

        return vAddress.ToString();
    }

    /// <summary>Adds the calls that features add with <see cref="AddsCallAttribute"/>.</summary>
    private static Dictionary<KQ_API, (string[] Parameters, bool Saves)> WithAdded(
        Dictionary<KQ_API, (string[] Parameters, bool Saves)> dicCalls
    )
    {
        foreach (var (vMark, vRow) in AddsCallAttribute.All)
            dicCalls.Add(vRow.Call, Plain(vMark.Parameters));

        return dicCalls;
    }

    private static (string[], bool) Plain(string strParameters) => (strParameters.Split(' '), false);

    /// <summary>A call after which the sequence number increases.</summary>
    private static (string[], bool) Saving(string strParameters) => (strParameters.Split(' '), true);
}

using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Game;

// What the sessions tell of the plunder: a granted room, a fallen core, the score, and the evening's outcome.
public partial class KQ_NetworkCtrl
{
    public virtual void OnCS_PLUNDER_ACK(KQ_Session? vHOST, CS_PLUNDER_ACK vMSG)
    {
        if (vHOST == null)
            return;
        if (vMSG.btResult == 0 && CurrentScreen?.AwaitsPlunderRoom == true)
            MoveGameRoom(vMSG.nGroup, vMSG.nMapID, vMSG.strIP, vMSG.nPort);
        CurrentScreen?.OnPlunderReq(vMSG.btResult);
    }

    /// <summary>
    /// The core has fallen, which closes a period: its points are reported, added to the totals and cleared.
    /// </summary>
    public virtual void OnCS_TERRITORYEND_ACK(KQ_Session? vHOST, CS_TERRITORYEND_ACK vMSG)
    {
        if (
            vHOST == null
            || CurrentScreen is not KQ_PlayUI vStage
            || vStage.a_vMainChar.OrNull() is not { a_vCharacterDB: { } vHero } vChar
        )
        {
            return;
        }

        var bAttacks = vChar.a_vTeam == (int)KQ_TeamType.Red;
        vHero.AddBattlePoint(vStage.GetUnreportedPoint(isFinish: true));
        if (bAttacks)
            vChar.a_isCrystalHit = false;
        if (bAttacks && !vChar.IsDie())
            vHero.AddPoint((long)(Plunder.Value(ObjectDestroyPoint) ?? 0));

        vHOST.SendCS_PLUNDERPOINT_REQ(
            Account.a_lSerialNO,
            unchecked((int)vHero.a_lTerritoryPoint),
            0,
            Account.a_vGuildPersonalInfo.a_iGuildNo,
            unchecked((int)vHero.a_lBattlePoint),
            bAttacks,
            unchecked((int)Account.a_lPlunderGuildID)
        );
        vStage.a_vPlunderPointData += new Vector2(vHero.a_lTerritoryPoint, vHero.a_lBattlePoint);
        vChar.ResetSTAGE(KQ_ResMGR.a_inst.a_iCurrentStageID);

        vStage.ShowBanner(bAttacks ? Plunder.VictoryBanner : Plunder.DefeatBanner);
        if (Plunder.Value(bAttacks ? ObjectDestroyPoint : DestroyGuildCoreMinusPoint) is { } fPoints)
        {
            var strOutcome = Localization.Get(
                bAttacks ? "text_key_plunder_point_increase" : "text_key_plunder_point_decrease"
            );
            AddWarLine(GROUP_TYPE.CHAT_GUILD, GuildUiHelper.PlainFormatKey, $"{strOutcome} {fPoints}");
        }

        if (
            KQ_GameMGR.a_inst.a_vHostUI.OrNull()?.FindUnit<KQ_UnitBase>(unchecked((int)vMSG.lDefender)).OrNull() is
            { a_vSpawnGroup: { } vGroup } vCore
        )
        {
            KQ_GameMGR.a_inst.DoTRIGGER(vGroup.GetTriggers(KQ_TriggerType.wiped), vCore, vGroup.a_iID);
        }
    }

    public virtual void OnCS_GUILDBATTLEINFO_ACK(KQ_Session? vHOST, CS_GUILDBATTLEINFO_ACK? vMSG)
    {
        if (vMSG == null)
            return;
        if (CurrentScreen?.a_vPlunderMgrCTRL.OrNull() is { } vPopup)
        {
            vPopup.OnGuildBattleInfo(vMSG);
        }
        else
        {
            (
                KQ_GuildUI.Current?.a_vCurrView.OrNull()?.a_vCurrInnerFrame as KQ_GuildBattleInnerFrame
            )?.OnGuildBattleInfo(vMSG);
        }
    }

    public virtual void OnCS_PLUNDERPOINT_ACK(KQ_Session? vHOST, CS_PLUNDERPOINT_ACK vMSG) =>
        PlunderStage()?.a_vGamePanel.OrNull()?.ResetPlunderScoreboard(vMSG.iGuildRank, vMSG.iGuildPoint);

    private static KQ_PlayUI? PlunderStage() => CurrentScreen is KQ_PlayUI { Mode: PlunderMode } vStage ? vStage : null;

    /// <summary>Only the first guild is told this.</summary>
    public virtual void OnCS_PLUNDERREWARD_ACK(KQ_Session? vHOST, CS_PLUNDERREWARD_ACK vMSG)
    {
        AddWarLine(GROUP_TYPE.CHAT_GUILD, "text_key_ui_today_plunder_end_msg_001");
        AddWarLine(GROUP_TYPE.CHAT_GUILD, "text_key_ui_today_plunder_end_msg_002", 1);
        if (Plunder.Value(DailyPlunderReward) is { } fOdin)
            AddWarLine(GROUP_TYPE.CHAT_GUILD, "text_key_ui_today_plunder_end_msg_003", 1, fOdin);
    }

    public virtual void OnCS_PLUNDERRESULT_ACK(KQ_Session? vHOST, CS_PLUNDERRESULT_ACK vMSG)
    {
        var eLeague = KQ_Guild.GetLeague(vMSG.iTeam);
        if (KQ_GuildPlunderRewardData.Of(eLeague, vMSG.iRank) is not { } vReward)
            return;

        var strLeague = Localization.Get(
            eLeague == KQ_GuildLeague.Bronze ? "text_key_tier_bronze" : "text_key_tier_master"
        );
        AddWarLine(
            GROUP_TYPE.CHAT_GUILD,
            "text_key_format_plunder_reward",
            strLeague,
            vMSG.iRank,
            vMSG.iBattlePoint,
            vReward.a_iStoneCount,
            vReward.a_iKeyPoint
        );
        Account.RenewGuild();
        if (vReward.a_iStoneCount > 0)
            KQ_MailMGR.a_inst.a_bNewMail = true;
    }
}

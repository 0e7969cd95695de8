using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Game;

// Messages about the plunder: an assigned room, a destroyed core, the score, and the final result.
public partial class KQ_NetworkCtrl
{
    /// <summary>
    /// Moves the room session to the plunder that the service has assigned, if the player still wants it.
    /// </summary>
    public virtual void OnCS_PLUNDER_ACK(KQ_Session? vHOST, CS_PLUNDER_ACK vMSG)
    {
        if (vHOST == null)
            return;

        bool bIsAssigned = vMSG.btResult == 0;
        if (bIsAssigned && CurrentScreen?.AwaitsPlunderRoom == true)
            MoveGameRoom(vMSG.nGroup, vMSG.nMapID, vMSG.strIP, vMSG.nPort);

        CurrentScreen?.OnPlunderReq(vMSG.btResult);
    }

    /// <summary>
    /// Called when the core of this room has been destroyed. Reports the points that the player has earned since it
    /// appeared, and shows which side has won.
    /// </summary>
    public virtual void OnCS_TERRITORYEND_ACK(KQ_Session? vHOST, CS_TERRITORYEND_ACK vMSG)
    {
        var vStage = CurrentScreen as KQ_PlayUI;
        var vChar = vStage?.a_vMainChar.OrNull();
        if (vHOST == null || vStage == null || vChar == null || vChar.a_vCharacterDB == null)
            return;

        bool bIsAttacker = vChar.a_vTeam == (int)KQ_TeamType.Red;
        ReportPlunderPoints(vHOST, vStage, vChar, bIsAttacker);
        ShowDestroyedCore(vStage, bIsAttacker);
        RunTriggersOfCore(unchecked((int)vMSG.lDefender));
    }

    /// <summary>
    /// Sends the points that the player has earned since the core appeared, adds them to the total of this plunder, and
    /// sets the hero's points back to 0.
    /// </summary>
    private static void ReportPlunderPoints(
        KQ_Session vSession,
        KQ_PlayUI vStage,
        KQ_CharacterCtrl vChar,
        bool bIsAttacker
    )
    {
        var vHero = vChar.a_vCharacterDB!;
        vHero.AddBattlePoint(vStage.GetUnreportedPoint(isFinish: true));
        if (bIsAttacker)
        {
            vChar.a_isCrystalHit = false;
            if (!vChar.IsDie())
                vHero.AddPoint((long)(Plunder.FindValue(ObjectDestroyPoint) ?? 0));
        }

        vSession.SendCS_PLUNDERPOINT_REQ(
            Account.a_lSerialNO,
            unchecked((int)vHero.a_lTerritoryPoint),
            iPlunderPoint: 0,
            Account.a_vGuildPersonalInfo.a_iGuildNo,
            unchecked((int)vHero.a_lBattlePoint),
            bIsAttacker,
            unchecked((int)Account.a_lPlunderGuildID)
        );
        vStage.a_vPlunderPointData += new Vector2(vHero.a_lTerritoryPoint, vHero.a_lBattlePoint);

        // This also clears the hero's points.
        vChar.ResetSTAGE(KQ_ResMGR.a_inst.a_iCurrentStageID);
    }

    /// <summary>Shows a banner about the destroyed core, and the points for it in the guild chat.</summary>
    private static void ShowDestroyedCore(KQ_PlayUI vStage, bool bIsAttacker)
    {
        vStage.ShowBanner(bIsAttacker ? Plunder.VictoryBanner : Plunder.DefeatBanner);

        float? fPoints = Plunder.FindValue(bIsAttacker ? ObjectDestroyPoint : DestroyGuildCoreMinusPoint);
        if (fPoints == null)
            return;

        string strOutcome = Localization.Get(
            bIsAttacker ? "text_key_plunder_point_increase" : "text_key_plunder_point_decrease"
        );
        AddWarLine(GROUP_TYPE.CHAT_GUILD, GuildUiHelper.PlainFormatKey, $"{strOutcome} {fPoints}");
    }

    /// <summary>Runs the triggers that the stage's script has for the death of the core.</summary>
    private static void RunTriggersOfCore(int iUnitID)
    {
        var vCore = KQ_GameMGR.a_inst.a_vHostUI.OrNull()?.FindUnit<KQ_UnitBase>(iUnitID).OrNull();
        var vGroup = vCore?.a_vSpawnGroup;
        if (vGroup != null)
            KQ_GameMGR.a_inst.DoTRIGGER(vGroup.GetTriggers(KQ_TriggerType.wiped), vCore, vGroup.a_iID);
    }

    /// <summary>Shows the current fights in the plunder popup or, if it is closed, in the battle tab.</summary>
    public virtual void OnCS_GUILDBATTLEINFO_ACK(KQ_Session? vHOST, CS_GUILDBATTLEINFO_ACK? vMSG)
    {
        if (vMSG == null)
            return;

        var vPopup = CurrentScreen?.a_vPlunderMgrCTRL.OrNull();
        if (vPopup != null)
        {
            vPopup.OnGuildBattleInfo(vMSG);
            return;
        }

        var vGuildTab = KQ_GuildUI.Current?.a_vCurrView.OrNull()?.a_vCurrInnerFrame;
        (vGuildTab as KQ_GuildBattleInnerFrame)?.OnGuildBattleInfo(vMSG);
    }

    public virtual void OnCS_PLUNDERPOINT_ACK(KQ_Session? vHOST, CS_PLUNDERPOINT_ACK vMSG) =>
        PlunderStage()?.a_vGamePanel.OrNull()?.ResetPlunderScoreboard(vMSG.iGuildRank, vMSG.iGuildPoint);

    /// <summary>Returns the current screen if it is the stage of a plunder, otherwise null.</summary>
    private static KQ_PlayUI? PlunderStage() => CurrentScreen is KQ_PlayUI { Mode: PlunderMode } vStage ? vStage : null;

    /// <summary>Reports the reward for the best guild of the day. Only members of this guild get the message.</summary>
    public virtual void OnCS_PLUNDERREWARD_ACK(KQ_Session? vHOST, CS_PLUNDERREWARD_ACK vMSG)
    {
        AddWarLine(GROUP_TYPE.CHAT_GUILD, "text_key_ui_today_plunder_end_msg_001");
        AddWarLine(GROUP_TYPE.CHAT_GUILD, "text_key_ui_today_plunder_end_msg_002", 1);

        float? fOdin = Plunder.FindValue(DailyPlunderReward);
        if (fOdin != null)
            AddWarLine(GROUP_TYPE.CHAT_GUILD, "text_key_ui_today_plunder_end_msg_003", 1, fOdin);
    }

    /// <summary>Reports the guild's rank at the end of the plunder, and the reward that arrives by mail.</summary>
    public virtual void OnCS_PLUNDERRESULT_ACK(KQ_Session? vHOST, CS_PLUNDERRESULT_ACK vMSG)
    {
        // There are only two leagues: bronze, whose teams have the lowest numbers, and master.
        var eLeague = KQ_Guild.GetLeague(vMSG.iTeam);
        var vReward = KQ_GuildPlunderRewardData.Of(eLeague, vMSG.iRank);
        if (vReward == null)
            return;

        string strLeagueKey = eLeague == KQ_GuildLeague.Bronze ? "text_key_tier_bronze" : "text_key_tier_master";
        AddWarLine(
            GROUP_TYPE.CHAT_GUILD,
            "text_key_format_plunder_reward",
            Localization.Get(strLeagueKey),
            vMSG.iRank,
            vMSG.iBattlePoint,
            vReward.a_iStoneCount,
            vReward.a_iKeyPoint
        );
        Account.ReloadGuild();
        if (vReward.a_iStoneCount > 0)
            KQ_MailMGR.a_inst.a_bNewMail = true;
    }
}

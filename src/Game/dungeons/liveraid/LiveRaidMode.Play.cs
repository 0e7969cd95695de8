namespace Orvane.Game;

// What happens during the fight.
internal sealed partial class LiveRaidMode
{
    public override bool HasOtherPlayers => true;

    public override bool ShowsOwnPlate => false;

    public override bool SavesDuringPlay => true;

    public override void OnHeroMade(KQ_CharacterCtrl vHero)
    {
        base.OnHeroMade(vHero);
        KQ_MissionMGR.a_inst.AddMissionCheck(KQ_MissionType.challenge, KQ_MissionConditionType.realtimeraid_try, 1);
    }

    /// <summary>Each player starts at the place that belongs to their seat in the waiting room.</summary>
    public override KQ_StageBotData? FindSpawnPoint(KQ_CharacterCtrl vHero, KQ_StageData vRow) =>
        vRow.a_vStageBotData?.ElementAtOrDefault(
            KQ_AccountMGR.a_inst.m_dicRealTimeRaidConfig.GetValueOrDefault(vHero.m_lUnitID)
        );

    public override void FillEnterRecord(CC_ENTER vMSG) =>
        vMSG.m_iCurrRealTimeRaidStep = (int)Play.a_eCurrRealTimeRaidStep;

    /// <summary>Waits for the other players if the raid has not begun, and shows a new player on the panel.</summary>
    public override void OnPlayerEntered(CC_ENTER vMSG, KQ_CharacterCtrl? vChar)
    {
        // The time of the start is reset to 0 when the fight begins.
        bool bHasBegun = KQ_GameMGR.a_fRealTimeRaidStartOldTime <= 0;
        bool bIsWaiting = !bHasBegun && TryShowWaitPopup();
        if (bHasBegun || bIsWaiting)
        {
            // Requests the buffs for the bosses that the other player has already passed. At first, there are none.
            int iReachedBossID = vMSG.m_iCurrRealTimeRaidStep;
            Play.CalcRealTimeRaidReward(iReachedBossID, bFinal: false);
        }

        var vPanel = Play.a_vGamePanel.OrNull();
        if (!vChar.Exists() || vPanel == null)
            return;

        vPanel.ResetPartyMemberDATA(vChar, isBot: false, vMSG.m_lHostID, vMSG.m_lUnitID, vMSG.m_bMercenarySkill);
        vPanel.ReCalcHPGauge(vChar);
    }

    /// <summary>Applies the room server's count of the damage that each player has done to the bosses.</summary>
    public override void OnModeRecord(CC_RECORD? vMSG)
    {
        if (vMSG is not CC_SUBJUGATE_INFO vRecord)
            return;

        foreach (var (lID, iDamage) in vRecord.m_lstUserID.Zip(vRecord.m_iDamage))
        {
            Play.FindCHAR(lID).OrNull()?.a_lDmgCrystal = iDamage;
            Play.a_vGamePanel.OrNull()?.UpdateDamageUI(iDamage, lID);
        }
    }

    public void OnSpawn(KQ_SpawnData vSpawn) => Play.CalcRealTimeRaidReward(vSpawn.a_iUnitID, bFinal: false);

    public override void OnMonsterKill(KQ_UnitBase vMonster, KQ_SpawnData vSpawn, byte btTeam) =>
        Play.CalcRealTimeRaidReward(vSpawn.a_iUnitID, bFinal: true);

    /// <summary>
    /// Requests the buff of the last boss before the raid ends. Players who were disconnected may have missed this
    /// boss.
    /// </summary>
    public override void OnFightOver()
    {
        Play.CalcRealTimeRaidReward((int)KQ_RealTimeRaidBossID.last, bFinal: true);
        base.OnFightOver();
    }

    public override void ShowContribution(KQ_UnitBase vAlly, int iDamage) =>
        Play.a_vGamePanel.OrNull()?.UpdateDamageUI(vAlly.a_lDmgCrystal, vAlly.a_lUnitID);

    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared)
    {
        base.ShowEarnings(vWindow, vHero, bCleared);
        vWindow.ResetExp(vHero.a_lStageEXP, vHero.a_lBonusEXP);
    }

    /// <summary>
    /// Shows a popup until all players have arrived, or until they have had enough time for that. Returns false if the
    /// popup cannot be created.
    /// </summary>
    private bool TryShowWaitPopup()
    {
        var vPopup = FindOrCreateWaitPopup();
        if (vPopup == null)
            return false;

        // Without remaining time, the popup begins to count down to the start.
        int iExpectedPlayers = KQ_AccountMGR.a_inst.m_dicRealTimeRaidConfig.Count;
        bool bAllArrived = Play.a_vDicCHARs.Count >= iExpectedPlayers;
        vPopup.ResetCTRL(bAllArrived ? 0 : GetRemainingWait());
        return true;
    }

    private KQ_RealTimeRaidReadyCtrl? FindOrCreateWaitPopup()
    {
        var vPopupObject = Play.m_vRealTimeRaidStartWaitUI.OrNull()
            ?? Play.AddDynamicUI(KQ_Constant.m_strRealTimeRaidWaitingUI, Play.m_vPopupUIs);
        Play.m_vRealTimeRaidStartWaitUI = vPopupObject;

        var vPopup = vPopupObject.OrNull()?.Get<KQ_RealTimeRaidReadyCtrl>().OrNull();
        if (vPopup == null)
            Play.DestroyUI(vPopupObject);

        return vPopup;
    }

    /// <summary>Returns for how many seconds the raid still waits. They count from its start, not from now.</summary>
    private static float GetRemainingWait()
    {
        float fWaited = MathF.Max(0, Time.UnscaledNow - KQ_GameMGR.a_fRealTimeRaidStartOldTime);
        return MathF.Max(0, KQ_FormulaData.GetRealTimeRaidWaitTime() - fWaited);
    }
}

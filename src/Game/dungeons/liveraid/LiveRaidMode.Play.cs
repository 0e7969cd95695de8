namespace Orvane.Game;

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

    /// <summary>Each member has the seat that he took in the room before the raid.</summary>
    public override KQ_StageBotData? FindSpawnPoint(KQ_CharacterCtrl vHero, KQ_StageData vRow) =>
        vRow.a_vStageBotData?.ElementAtOrDefault(
            KQ_AccountMGR.a_inst.m_dicRealTimeRaidConfig.GetValueOrDefault(vHero.m_lUnitID)
        );

    public override void FillEnterRecord(CC_ENTER vMSG) =>
        vMSG.m_iCurrRealTimeRaidStep = (int)Play.a_eCurrRealTimeRaidStep;

    public override void OnPlayerEntered(CC_ENTER vMSG, KQ_CharacterCtrl? vChar)
    {
        AwaitMembers(vMSG.m_iCurrRealTimeRaidStep);
        if (vChar.Exists() && Play.a_vGamePanel.OrNull() is { } vPanel)
        {
            vPanel.ResetPartyMemberDATA(vChar, isBot: false, vMSG.m_lHostID, vMSG.m_lUnitID, vMSG.m_bMercenarySkill);
            vPanel.ReCalcHPGauge(vChar);
        }
    }

    /// <summary>The room's count of what each member has done to the bosses.</summary>
    public override void OnModeRecord(CC_RECORD? vMSG)
    {
        if (vMSG is not CC_SUBJUGATE_INFO vBoard)
            return;

        foreach (var (lID, iDamage) in vBoard.m_lstUserID.Zip(vBoard.m_iDamage))
        {
            Play.FindCHAR(lID).OrNull()?.a_lDmgCrystal = iDamage;
            Play.a_vGamePanel.OrNull()?.UpdateDamageUI(iDamage, lID);
        }
    }

    public void OnSpawn(KQ_SpawnData vSpawn) => Play.CalcRealTimeRaidReward(vSpawn.a_iUnitID, false);

    public override void OnMonsterKill(KQ_UnitBase vMonster, KQ_SpawnData vSpawn, byte btTeam) =>
        Play.CalcRealTimeRaidReward(vSpawn.a_iUnitID, true);

    /// <summary>The last boss may have come and gone while the player was away.</summary>
    public override void OnFightOver()
    {
        Play.CalcRealTimeRaidReward((int)KQ_RealTimeRaidBossID.last, true);
        base.OnFightOver();
    }

    public override void ShowContribution(KQ_UnitBase vAlly, int iDamage) =>
        Play.a_vGamePanel.OrNull()?.UpdateDamageUI(vAlly.a_lDmgCrystal, vAlly.a_lUnitID);

    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared)
    {
        base.ShowEarnings(vWindow, vHero, bCleared);
        vWindow.ResetExp(vHero.a_lStageEXP, vHero.a_lBonusEXP);
    }

    // The wait runs from the raid's start, and is over as soon as all are here.
    private void AwaitMembers(int iStep)
    {
        if (KQ_GameMGR.a_fRealTimeRaidStartOldTime is > 0 and var fStart)
        {
            Play.m_vRealTimeRaidStartWaitUI = Play.m_vRealTimeRaidStartWaitUI.OrNull()
                ?? Play.AddDynamicUI(KQ_Constant.m_strRealTimeRaidWaitingUI, Play.m_vPopupUIs);
            if (Play.m_vRealTimeRaidStartWaitUI.OrNull()?.Get<KQ_RealTimeRaidReadyCtrl>().OrNull() is not { } vPopup)
            {
                Play.DestroyUI(Play.m_vRealTimeRaidStartWaitUI);
                return;
            }

            var bComplete = Play.a_vDicCHARs.Count >= KQ_AccountMGR.a_inst.m_dicRealTimeRaidConfig.Count;
            var fWaited = MathF.Max(0, Time.UnscaledNow - fStart);
            vPopup.ResetCTRL(bComplete ? 0 : MathF.Max(0, KQ_FormulaData.GetRealTimeRaidWaitTime() - fWaited));
        }

        Play.CalcRealTimeRaidReward(iStep, false);
    }
}

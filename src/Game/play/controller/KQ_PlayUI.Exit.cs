using static Orvane.Game.KQ_StageType;

namespace Orvane.Game;

// The ends of a run: the script's exit, a lost room, and the window that each of them, a death and a pause open.
public partial class KQ_PlayUI
{
    private const float LongestDying = 5;
    private const float RevivalGrace = 10;

    private SceneObject? m_vBanner;

    /// <summary>The window of a result or a death is up, not that of a pause.</summary>
    public bool ShowsOutcome => a_vResultUI.Exists() && !m_bPaused;

    /// <summary>It switches input off itself, so it asks only the pause registry whether play goes on.</summary>
    public IEnumerator ExitMission(KQ_ActionExit? vAction, KQ_OBJBase? vHost)
    {
        m_bVerdict = EndFight(vAction, PlaceOf(vHost));
        var fWaited = 0f;
        do
        {
            yield return null;
            fWaited += a_bCanPlay ? Time.Delta : 0;
        }
        while (!a_bCanPlay || (fWaited < LongestDying && SpawnedEnemies() != null));

        SpawnedEnemies()?.ForEach(vUnit => vUnit.Remove());
        if (m_bVerdict != null && a_vResultUI.Exists())
        {
            DropResultWindow();
            yield return null;
        }

        ShowVerdict();
    }

    /// <summary>Announces something over the fight, in place of what was announced last, and never beside a window.</summary>
    public void ShowBanner(SceneObject? vTemplate)
    {
        DestroyUI(m_vBanner);
        m_vBanner = a_vResultUI.Exists() ? null : vTemplate.OrNone()?.Clone();
        AddDynamicUI(m_vBanner, m_vPopupUIs);
    }

    public void ShowBanner(string strTemplate) => ShowBanner(KQ_ResMGR.a_inst.Load<SceneObject>(strTemplate));

    public void ResetResultWindow(bool bNetworkFail, bool bSuccess, bool bPause, bool bDieUI)
    {
        if ((bSuccess && bPause && a_vResultUI.Exists()) || Hero is not { } vHero || Row is not { } vRow)
            return;

        a_vResultUI = AddPopup<KQ_ResultCtrl>(KQ_Constant.m_strResultUI);
        if (a_vResultUI.OrNone() is not { } vWindow)
            return;

        // What was announced over the fight would stand out beside the window.
        HideToast();
        DestroyUI(m_vEntranceCTRL.OrNone()?.Owner);
        DestroyUI(m_vPopupUIs.OrNone()?.Find<KQ_JackPotCtrl>().OrNone()?.Owner);
        DestroyUI(m_vBanner);
        m_bPaused = bPause;
        m_vCamera3D.OrNone()?.a_bBesideWindow = bPause;
        if (bPause)
            SetPause(true);
        else if (!bSuccess)
            m_vMainChar!.DisableWeapon();

        var bCleared = bSuccess && !bPause;
        var eResult = bCleared ? vRow.CalcResult((long)(a_vGamePanel.OrNone()?.a_fTimer ?? 0))
            : bSuccess ? KQ_StageResult.Pause
            : KQ_StageResult.Failed;
        if (bCleared && vRow.a_eType == mission)
            PayClear(vHero, vRow, eResult);

        FillOutcome(vWindow, vHero, eResult, bSuccess, bDieUI);
        FillRewards(vWindow, vHero, bCleared);
        vWindow.ShowGuideCtrl(bPause);
        vWindow.ShowResultMenuCtrl(bPause);
        vWindow.ShowRetryNeedItem(bCleared);
        if (vRow.a_eType == mission && !bPause)
            CountRun(vHero, bSuccess);

        if (bNetworkFail)
            vWindow.FailNetWorkUI(vRow.a_eType);
    }

    /// <summary>Ends the stage for a player who has lost the room, or was voted out of it.</summary>
    public virtual void ShowExitResultWindow(bool bKick)
    {
        const string strUnstable = "text_key_error_connect_instability";
        ShowGameUIs(false);
        if (!bKick && a_eStageType == freefight)
        {
            if (!a_bFreeFightOver)
                Tell(strUnstable, new Callback(this, nameof(GoToTown)), bTimer: false);

            return;
        }

        if (!bKick && a_eStageType == plunder)
            Tell(strUnstable, new Callback(this, nameof(ReShowDisableResultWindow)), bTimer: false);
        else if (!bKick && !IsDuelOver)
            ReShowDisableResultWindow();

        Start(Unconnect());
    }

    public void ReShowDisableResultWindow()
    {
        DestroyUI(m_vArenaReadyPopupUI);
        DropResultWindow();

        // Who has lost the room has lost the fight. In the arena the service says so; a duel has nobody to ask.
        ResetResultWindow(bNetworkFail: true, bSuccess: a_eStageType != realtimeduel, bPause: false, bDieUI: false);
        m_vCutScene.OrNone()?.Execute();
    }

    public void RemoveResultWindow()
    {
        if (a_vResultUI.Exists())
        {
            DropResultWindow();
            m_bPaused = false;
            SetPause(false);
        }
    }

    public void OnFinishSTATE(KQ_StageResult eResult, bool bSuccess)
    {
        if (Hero != null && a_vStageDB != null)
            KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
    }

    private static long BonusGold(KQ_CharacterDB vHero) => vHero.a_lRewardGold + vHero.a_lBoostGold + vHero.a_lEventGold;

    private static long BonusEXP(KQ_CharacterDB vHero) => vHero.a_lRewardEXP + vHero.a_lBoostEXP + vHero.a_lEventEXP;

    private List<KQ_UnitBase>? SpawnedEnemies() =>
        GetUnitList<KQ_UnitBase>(m_vMainChar, KQ_RelationType.enemy, bCheckSpawnGroup: true, bExceptRelationNone: true);

    private void DropResultWindow()
    {
        DestroyUI(a_vResultUI.OrNone()?.Owner);
        a_vResultUI = null;
        m_vCamera3D.OrNone()?.a_bBesideWindow = false;
    }

    /// <summary>Answers whether the player has won.</summary>
    private bool EndFight(KQ_ActionExit? vAction, Vector3 vHostPOS)
    {
        // A pause in the frame of the last blow would stop the time that the end waits for, with no input left to resume.
        if (m_bPaused)
            RemoveResultWindow();

        // The triggers of these deaths fire at the end of the frame, and must find the script locked.
        RemoveUNITs(KQ_RelationType.enemy, 0, bExceptRelationNone: true);
        m_bLockAction = true;
        m_dicSpawnDATA.Clear();
        EnableINPUT(false);
        m_vMainChar.OrNone()?.a_isAutoPlay = false;
        KQ_BGObjectCtrl.OnFinishScene();
        LockMainCharCutscene();

        var bFallen = m_vMainChar.OrNone()?.IsDie() == true;
        if (bFallen && a_vResultUI.Exists())
        {
            // The run is over, and must not be called a failure while the last enemies are still falling.
            a_vResultUI.a_bCounterFlag = false;
            m_vMainChar!.a_fRemainRevivalTime += RevivalGrace;
        }

        if (IsDuel && (bFallen || !a_bPvpWinFlag))
            m_vCutScene.OrNone()?.Execute();

        var bNoTriumph = IsDuel ? !a_bPvpWinFlag : bFallen && a_eStageType == subjugate;
        foreach (var iGroup in vAction == null || bNoTriumph ? [] : vAction.a_vGroups)
            Array.ForEach(Pick(iGroup), vSpawn => ExecCutscene(vSpawn, vHostPOS));

        foreach (var vBot in (a_eStageType is raid or territory ? m_vCharacterBOTs : null) ?? [])
            vBot.OrNone()?.a_vCharacterDB?.a_eAutoType = KQ_AutoPlayType.none;

        // A copy would go on striking at one who has given up.
        if (IsDuel)
            Array.ForEach(m_vCharacterBOTs ?? [], vBot => vBot.OrNone()?.a_eRelationType = KQ_RelationType.alliance);

        return !IsDuel || a_bPvpWinFlag;
    }

    // The window's later steps need what the earlier ones have set, so the order stands.
    private void FillOutcome(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, KQ_StageResult eResult, bool bSuccess, bool bDieUI)
    {
        vWindow.ResetExp(vHero.a_lStageEXP, BonusEXP(vHero));
        vWindow.ResetMerit(0, false);
        vWindow.ResetExpRate(vHero.a_lLevelEXP, vHero.a_lMaxEXP);
        vWindow.ResetLevel(vHero.a_iLevel);
        vWindow.ResetEvent(a_eStageType);
        vWindow.a_bDieUI = bDieUI;
        if (eResult != KQ_StageResult.Pause && vWindow.a_vKeyInputCtrl.Exists())
            KQ_KeyInputCtrl.SetKeyInput(false);

        if (a_eStageType is duel or realtimeduel)
            vWindow.ResetDuelResult(bSuccess, m_bPaused);
        else if (a_eStageType == arena)
            vWindow.ResetArenaResult(m_vMainChar, bSuccess);
        else
        {
            vWindow.ResetStageResult(eResult, bSuccess, m_vMainChar);
            if (a_eStageType != freefight)
                vWindow.ResetITEMs(vHero.a_vStageITEMs.GetValueOrDefault((byte)0));
        }
    }

    private void FillRewards(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared)
    {
        switch (a_eStageType)
        {
            case mission or realtimeraid:
                vWindow.ResetGold(vHero.a_lStageGold, BonusGold(vHero));
                vWindow.ResetExp(vHero.a_lStageEXP, BonusEXP(vHero));
                if (a_eStageType == mission)
                    vWindow.ResetMerit(bCleared ? KQ_SuppressResultCtrl.MeritOfARun : 0, true);
                break;
            case subjugate or battlefield:
                vWindow.ResetTimeExp(vHero.GetTotalStageExp());
                vWindow.ResetTimeGold(vHero.GetTotalStageGold());
                if (a_vReinforceMaterialData?.a_DicLog is { Count: > 0 } dicLog)
                    vWindow.AddResourceItem(dicLog, a_eStageType);
                break;
            case daily:
                vWindow.AddMeterialITEM();
                break;
            case kaya or raid:
                if (a_eStageType == raid)
                    vWindow.DisableResourceLabel(false);
                vWindow.AddPveRewardITEM();
                break;
            case territory:
                vWindow.ResetPlayerPoint(bCleared, vHero.a_lTerritoryPoint, vHero.a_lPlunderPoint, vHero.a_lBattlePoint, m_vMainChar);
                vWindow.AddMeterialITEM();
                break;
            case plunder:
                vWindow.ResetPlayerPoint();
                vWindow.AddMeterialITEM();
                break;
            default:
                vWindow.ResetGold(vHero.a_lStageGold, BonusGold(vHero));
                break;
        }
    }

    private void CountRun(KQ_CharacterDB vHero, bool bSuccess)
    {
        ProgressMission(bSuccess);
        if (KQ_GameMGR.a_bConsecutivelyFlag && KQ_AccountMGR.a_inst.a_vContinuityReward is { } vTotals)
        {
            vTotals.m_lGold += vHero.a_lStageGold;
            vTotals.m_lBonusGold += BonusGold(vHero);
            vTotals.m_lExp += vHero.a_lStageEXP;
            vTotals.m_lBonusExp += BonusEXP(vHero);
        }
    }
}

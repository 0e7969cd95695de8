namespace Orvane.Game;

/// <summary>The widgets that stand in the place of the ordinary result after a fight of two.</summary>
public class ArenaResultView : KQ_SimpleComp
{
    /// <summary>The verdict of a match; the outcome of a duel, its pause, or that no verdict came.</summary>
    [Needed]
    public SceneObject m_vVerdict = null!,
        m_vDuel = null!;

    [Needed]
    public SceneObject m_vRays = null!,
        m_vExit = null!,
        m_vLeave = null!,
        m_vResume = null!,
        m_vStreakEffect = null!;

    [Needed]
    public Sprite m_vTier = null!;

    [Needed]
    public Label m_vHeadline = null!,
        m_vTierName = null!,
        m_vTime = null!,
        m_vPoints = null!,
        m_vFame = null!;

    [Needed]
    public Label m_vPointGain = null!,
        m_vBonus = null!,
        m_vFameGain = null!,
        m_vPotionGain = null!,
        m_vRemainVictory = null!;

    [Needed]
    public Label m_vDuelHeadline = null!,
        m_vDuelTime = null!,
        m_vDuelNote = null!;

    /// <summary>Of the player, then of his opponent.</summary>
    [Needed]
    public Sprite[] m_vFaces = [];

    [Needed]
    public Label[] m_vNames = [];

    [Needed]
    public KQ_MissionCtrl m_vMission = null!;

    [Needed]
    public PriceButton m_vKeep = null!,
        m_vRetry = null!;
}

// The arena's verdict with its streak and its retry, and the outcome of a duel.
public partial class KQ_ResultCtrl
{
    [Needed]
    public ArenaResultView m_vArena = null!;

    /// <summary>All of the ordinary result.</summary>
    [Needed]
    public SceneObject m_vArenaInActiveGroup = null!;

    private int m_iArenaSuccessiveWinCount;
    private Coroutine? m_vKeeping;

    public virtual void ResetArenaResult(KQ_CharacterCtrl? vMainChar, bool bSuccess)
    {
        OpenForTwo(bSuccess, bPause: false, vMainChar);
        Start(ArenaRequestReset((byte)(bSuccess ? 1 : 0)));
    }

    public virtual void ResetDuelResult(bool bWin, bool bPause)
    {
        OpenForTwo(bWin, bPause, Stage.OrNull()?.a_vMainChar);
        SetPartsActive(!bPause, m_vArena.m_vExit);
        ShowDuel(
            bPause ? PauseKey
                : bWin ? "text_key_arena_victory"
                : "text_key_arena_defeat",
            bPause && KQ_UIBase.a_bCanUseNET ? "text_key_ui_result_goes_on" : "text_key_arena_duel_note"
        );
        SetPartsActive(bPause, m_vArena.m_vResume, m_vArena.m_vLeave);
        SetPartsActive(bWin && !bPause, m_vArena.m_vRays);
    }

    public IEnumerator ArenaRequestReset(byte btWIN)
    {
        if (Account.GetCharacterDB() is { } vHero)
        {
            yield return Account.DoAPI_1VS1ARENA_REULT(
                Account.a_lSerialNO,
                vHero.a_lSerialNO,
                vHero.a_iArenaSerialNo,
                btWIN,
                null
            );
        }

        Show(m_vArena.m_vExit);
        if (!m_vArena.m_vVerdict.Active)
            ShowDuel("text_key_arena_no_verdict", "text_key_arena_no_verdict_note");
    }

    /// <param name="iGainPoint">Without the streak's bonus.</param>
    /// <param name="iPoint">With all that the match has brought.</param>
    public void ArenaResult(
        KQ_ArenaLeagueType eLeague,
        int iWinCount,
        int iGainPoint,
        int iGainTotal,
        int iPoint,
        bool bWin
    )
    {
        if (m_bSuccess && !bWin)
            Stage.OrNull()?.ShowMessage(Localization.Get("text_key_areana_net_error"));

        if (Account.GetCharacterDB() is { } vHero)
            (vHero.a_iArenaPoint, vHero.a_eArenaleague) = (iPoint, eLeague);

        ActiveArenaUI(bWin, eLeague, iWinCount, iGainPoint);
    }

    public void ActiveArenaUI(bool bWin, KQ_ArenaLeagueType eLeague, int iWinCount, int iGainPoint)
    {
        KQ_ResMGR.a_inst.ClearBOTs();
        m_iArenaSuccessiveWinCount = iWinCount;
        Show(m_vArena.m_vVerdict, m_vArena.m_vExit);
        SetPartsActive(bWin, m_vArena.m_vRays);
        ArenaLeagues.Show(eLeague, m_vArena.m_vTier, m_vArena.m_vTierName);
        m_vArena.m_vHeadline.SetFormat(
            (bWin, iWinCount > 1) switch
            {
                (true, true) => "text_key_ui_successive_ing",
                (true, false) => "text_key_arena_victory",
                (false, true) => "text_key_ui_successive_break",
                _ => "text_key_arena_defeat",
            },
            bWin ? iWinCount : iWinCount + 1
        );
        ResetPlayTime(m_vArena.m_vTime);
        ShowArenaGains(bWin, iGainPoint);
        SetSuccessiveWin(!bWin && iWinCount > 1);
        ResetRetryPrice();
        if (bWin)
            KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.arena_winstreak, iWinCount);

        KQ_MissionMGR.a_inst.ProgressMission();
        Account.Start(Account.DoAPI_MISSIONS_UPDATE(null));
        ShowStreakMission(bWin ? iWinCount : 0);
    }

    public void SetSuccessiveWin(bool bOn)
    {
        Show(m_vArena.m_vKeep);
        m_vArena.m_vKeep.Show(ArenaStreak.Price, bOn);
    }

    [Irreversible]
    public void OnSuccessiveWinMaintain()
    {
        if (m_vKeeping is not { IsDone: false } && Account.GetCharacterDB() is { } vHero)
        {
            m_vKeeping = Start(
                Account.DoAPI_1VS1ARENA_WIN_MAINTAIN(Account.a_lSerialNO, vHero.a_iArenaSerialNo, ArenaStreak.Price)
            );
        }
    }

    public void OnWinMaintainOK()
    {
        var (vHero, iBonus) = (Account.GetCharacterDB()!, ArenaStreak.BonusOf(m_iArenaSuccessiveWinCount));
        ResetWealth(m_vArena.m_vPoints, vHero.a_iArenaPoint += iBonus);
        m_vArena.m_vBonus.SetFormat(m_strValueKEY, iBonus);
        m_vArena.m_vHeadline.SetFormat("text_key_ui_successive_restore", m_iArenaSuccessiveWinCount);
        Sounds.Play("ui_reward");
        SetSuccessiveWin(false);
        ShowStreakMission(m_iArenaSuccessiveWinCount);
        ResetRetryPrice();
    }

    [Irreversible]
    public void RetryArena(KQ_StageCtrl vStageCtrl)
    {
        if (KQ_UIBase.IsRestartDue)
        {
            GotoStartUI();
        }
        else if (m_vKeeping is not { IsDone: false })
        {
            var bOdin = m_vArena.m_vRetry.m_eResource == KQ_ResourceType.odin;
            Stage.OrNull()?.RetryArena(vStageCtrl, bOdin ? ArenaMatching.OdinFee : ArenaMatching.KeyFee);
        }
    }

    public void CancelArenaMatch() => Stage.OrNull()?.Matching.CancelArenaMatch();

    private static void ResetPlayTime(Label vLabel) =>
        vLabel.SetFormat("text_key_ui_playtime_value", (int)PlayedSeconds / 60, (int)PlayedSeconds % 60);

    private void OpenForTwo(bool bWin, bool bPause, KQ_CharacterCtrl? vMainChar)
    {
        Open(
            bPause ? KQ_StageResult.Pause
                : bWin ? KQ_StageResult.Perfect
                : KQ_StageResult.Failed,
            bWin,
            vMainChar
        );
        Hide(m_vArenaInActiveGroup);
        Show(m_vArena);
        if (!bWin && !bPause)
        {
            Sounds.PlayMusic(null);
            Sounds.Play("defeat");
        }
    }

    private void ShowDuel(string strHeadlineKEY, string strNoteKEY)
    {
        Show(m_vArena.m_vDuel);
        SetDefaultButton(m_vArena.m_vExit);
        m_vArena.m_vDuelHeadline.SetFormat(strHeadlineKEY);
        m_vArena.m_vDuelNote.SetFormat(strNoteKEY);
        ResetPlayTime(m_vArena.m_vDuelTime);
        foreach (var (iSide, (strName, strFace)) in ((Stage.OrNull()?.Mode as OneOnOneMode)?.Duellists ?? []).Index())
        {
            m_vArena.m_vNames[iSide].Text = ColourTags.Escape(strName);
            m_vArena.m_vFaces[iSide].SpriteName = strFace;
            SetPartsActive(strFace != "", m_vArena.m_vFaces[iSide]);
        }
    }

    private void ShowArenaGains(bool bWin, int iGainPoint)
    {
        var eFee = KQ_ResMGR.a_inst.a_bArenaPremiumStart ? KQ_ShopPriceType.odin : KQ_ShopPriceType.arenakey;
        var (iTimes, iBonus) = (bWin ? 2 : 1, ArenaStreak.BonusOf(m_iArenaSuccessiveWinCount));
        var iFame = ArenaMatching.RewardOf(eFee, KQ_ShopGoodsType.FamePoint) * iTimes;
        ArenaLeagues.ShowFame(m_vArena.m_vFame, Account.GetResources(KQ_ResourceType.fame), iFame);
        ResetWealth(m_vArena.m_vPoints, Account.GetCharacterDB()?.a_iArenaPoint ?? 0);
        m_vArena.m_vPointGain.SetFormat(m_strValueKEY, iGainPoint);
        m_vArena.m_vFameGain.SetFormat(m_strValueKEY, iFame);
        m_vArena.m_vPotionGain.SetFormat(m_strValueKEY, ArenaMatching.RewardOf(eFee, KQ_ShopGoodsType.potion) * iTimes);
        m_vArena.m_vBonus.SetFormat(bWin || iBonus == 0 ? m_strValueKEY : "text_key_format_shift", iBonus, 0);
        SetPartsActive(iBonus > 0, m_vArena.m_vStreakEffect);
    }

    private void ResetRetryPrice()
    {
        var bOdin = ArenaMatching.UseOdin();
        var iPrice = ArenaMatching
            .Terms(bOdin ? KQ_ShopPriceType.odin : KQ_ShopPriceType.arenakey)
            .FirstOrDefault()
            ?.a_iPriceValue
            ?? 0;
        SetPartsActive(!bOdin || Account.a_lOdin >= iPrice, m_vArena.m_vRetry);
        m_vArena.m_vRetry.m_eResource = bOdin ? KQ_ResourceType.odin : KQ_ResourceType.arena_key;
        m_vArena.m_vRetry.Show(iPrice);
    }

    private void ShowStreakMission(int iStreak)
    {
        var vMission = KQ_MissionMGR
            .a_inst.GetConditionTypeMission(KQ_MissionType.loop, KQ_MissionConditionType.arena_winstreak)
            .FirstOrDefault(vOne => !vOne.a_bFinished);
        SetPartsActive(vMission != null, m_vArena.m_vRemainVictory);
        if (vMission == null)
            return;

        var iLeft = vMission.a_bComplete ? 0 : vMission.a_vMissionData.a_iGoal - iStreak;
        m_vArena.m_vMission.a_vMission = vMission;
        m_vArena.m_vRemainVictory.SetFormat(
            iLeft < 1 ? "text_key_loop_mission_complete" : "text_key_format_remain_victory",
            iLeft
        );
    }
}

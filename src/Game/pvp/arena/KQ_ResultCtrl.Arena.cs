namespace Orvane.Game;

/// <summary>Part of the result window that replaces the normal result after a fight between two players.</summary>
public class ArenaResultView : KQ_SimpleComp
{
    /// <summary>Result of an arena match, as decided by the service.</summary>
    [Needed]
    public SceneObject m_vVerdict = null!;

    /// <summary>
    /// Result of a duel. Also used for its pause menu, and for an arena match whose result could not be loaded.
    /// </summary>
    [Needed]
    public SceneObject m_vDuel = null!;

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

    /// <summary>Faces and names: [0] the player, [1] the opponent.</summary>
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

// The result of an arena match, with the winning streak and the next search, and the result of a duel.
public partial class KQ_ResultCtrl
{
    [Needed]
    public ArenaResultView m_vArena = null!;

    /// <summary>Contains the normal result.</summary>
    [Needed]
    public SceneObject m_vArenaInActiveGroup = null!;

    /// <summary>Number of victories in a row. After a defeat, the number that the player can still keep.</summary>
    private int m_iArenaSuccessiveWinCount;

    /// <summary>The request to keep the streak in spite of a defeat.</summary>
    private Coroutine? m_vKeeping;

    /// <summary>Opens the window after an arena match, and asks the service for the result.</summary>
    public virtual void ResetArenaResult(KQ_CharacterCtrl? vMainChar, bool bSuccess)
    {
        OpenForDuel(bSuccess, bPause: false, vMainChar);
        Start(ArenaRequestReset((byte)(bSuccess ? 1 : 0)));
    }

    /// <summary>Shows the result of a duel, or its pause menu.</summary>
    public virtual void ResetDuelResult(bool bWin, bool bPause)
    {
        OpenForDuel(bWin, bPause, Stage.OrNull()?.a_vMainChar);
        if (bPause)
            ShowDuelPause();
        else
            ShowDuelEnd(bWin);
    }

    private void ShowDuelPause()
    {
        Hide(m_vArena.m_vExit, m_vArena.m_vRays);

        // A fight against a connected player goes on during the pause.
        ShowDuel(PauseKey, KQ_UIBase.a_bCanUseNET ? "text_key_ui_result_goes_on" : "text_key_arena_duel_note");
        Show(m_vArena.m_vResume, m_vArena.m_vLeave);
    }

    private void ShowDuelEnd(bool bWin)
    {
        Show(m_vArena.m_vExit);
        ShowDuel(bWin ? "text_key_arena_victory" : "text_key_arena_defeat", "text_key_arena_duel_note");
        Hide(m_vArena.m_vResume, m_vArena.m_vLeave);
        SetPartsActive(bWin, m_vArena.m_vRays);
    }

    /// <summary>
    /// Asks the service who has won the arena match. Its reply fills the window. If there is none, the window says so.
    /// </summary>
    /// <param name="btWIN">1 if the player has won in the view of this client.</param>
    public IEnumerator ArenaRequestReset(byte btWIN)
    {
        var vHero = Account.GetCharacterDB();
        if (vHero != null)
        {
            yield return Account.DoAPI_1VS1ARENA_REULT(
                Account.a_lSerialNO,
                vHero.a_lSerialNO,
                vHero.a_iArenaSerialNo,
                btWIN,
                onFinish: null
            );
        }

        Show(m_vArena.m_vExit);

        // The reply has shown this part of the window, if there was one.
        bool bHasResult = m_vArena.m_vVerdict.Active;
        if (!bHasResult)
            ShowDuel("text_key_arena_no_verdict", "text_key_arena_no_verdict_note");
    }

    /// <summary>Shows the result of the arena match that the service has sent.</summary>
    /// <param name="iGainPoint">Points for the match, without the bonus for the winning streak.</param>
    /// <param name="iGainTotal">Points for the match and the winning streak.</param>
    /// <param name="iPoint">The hero's points after the match.</param>
    public void ArenaResult(
        KQ_ArenaLeagueType eLeague,
        int iWinCount,
        int iGainPoint,
        int iGainTotal,
        int iPoint,
        bool bWin
    )
    {
        // The client saw a victory, but the service has counted a defeat, for example after a lost connection.
        if (m_bSuccess && !bWin)
            Stage.OrNull()?.ShowMessage(Localization.Get("text_key_areana_net_error"));

        var vHero = Account.GetCharacterDB();
        vHero?.a_iArenaPoint = iPoint;
        vHero?.a_eArenaleague = eLeague;

        ActiveArenaUI(bWin, eLeague, iWinCount, iGainPoint);
    }

    /// <summary>Fills the window with the result, and counts the winning streak for missions.</summary>
    /// <param name="bWin">True for a victory, false for a defeat.</param>
    /// <param name="iWinCount">Number of victories in a row. After a defeat, the number before it.</param>
    /// <param name="iGainPoint">Points for the match, without the bonus for the winning streak.</param>
    public void ActiveArenaUI(bool bWin, KQ_ArenaLeagueType eLeague, int iWinCount, int iGainPoint)
    {
        // The copy of the opponent was only for this match.
        KQ_ResMGR.a_inst.ClearBOTs();
        m_iArenaSuccessiveWinCount = iWinCount;
        Show(m_vArena.m_vVerdict, m_vArena.m_vExit);
        SetPartsActive(bWin, m_vArena.m_vRays);
        ArenaLeagues.Show(eLeague, m_vArena.m_vTier, m_vArena.m_vTierName);
        ShowStreakHeadline(bWin, iWinCount);
        ResetPlayTime(m_vArena.m_vTime);
        ShowArenaGains(bWin, iGainPoint);

        // A button lets the player pay to keep the streak after a defeat.
        bool bCanKeepStreak = !bWin && iWinCount > 1;
        SetSuccessiveWin(bCanKeepStreak);
        ShowNextMatchButton();
        CountStreakForMissions(iStreak: bWin ? iWinCount : 0);
    }

    private void ShowNextMatchButton()
    {
        ShowRetryPrice();

        // If the next match costs odin, Enter leads to the town. Nobody should pay odin by accident.
        if (m_vArena.m_vRetry.m_eResource == KQ_ResourceType.odin)
            SetDefaultButton(m_vArena.m_vExit);
    }

    private void CountStreakForMissions(int iStreak)
    {
        if (iStreak > 0)
            KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.arena_winstreak, iStreak);

        KQ_MissionMGR.a_inst.ProgressMission();
        Account.Start(Account.DoAPI_MISSIONS_UPDATE(null));
        ShowStreakMission(iStreak);
    }

    /// <summary>Enables or disables the button that keeps the winning streak in spite of a defeat.</summary>
    public void SetSuccessiveWin(bool bOn)
    {
        Show(m_vArena.m_vKeep);
        m_vArena.m_vKeep.Show(ArenaStreak.Price, bOn);
    }

    /// <summary>
    /// Pays to keep the winning streak in spite of a defeat. Does nothing while an earlier request is unanswered.
    /// </summary>
    [Irreversible]
    public void OnSuccessiveWinMaintain()
    {
        var vHero = Account.GetCharacterDB();
        if (vHero == null || IsKeepingStreak)
            return;

        m_vKeeping = Start(
            Account.DoAPI_1VS1ARENA_WIN_MAINTAIN(Account.a_lSerialNO, vHero.a_iArenaSerialNo, ArenaStreak.Price)
        );
    }

    private bool IsKeepingStreak => m_vKeeping != null && !m_vKeeping.IsDone;

    /// <summary>
    /// Called when the player has paid to keep the winning streak in spite of a defeat. Gives them the streak's bonus
    /// points, and shows them.
    /// </summary>
    public void OnWinMaintainOK()
    {
        var vHero = Account.GetCharacterDB()!;
        int iBonus = ArenaStreak.BonusOf(m_iArenaSuccessiveWinCount);
        vHero.a_iArenaPoint += iBonus;
        ResetWealth(m_vArena.m_vPoints, vHero.a_iArenaPoint);
        m_vArena.m_vBonus.SetFormat(PlainValueKey, iBonus);
        m_vArena.m_vHeadline.SetFormat("text_key_ui_successive_restore", m_iArenaSuccessiveWinCount);
        Sounds.Play("ui_reward");

        // The streak can't be kept twice.
        SetSuccessiveWin(false);
        ShowStreakMission(m_iArenaSuccessiveWinCount);

        // The payment may have left too little odin for the next match.
        ShowRetryPrice();
    }

    /// <summary>Searches for another match, which the player pays as soon as an opponent is found.</summary>
    [Irreversible]
    public void RetryArena(KQ_StageCtrl vStageCtrl)
    {
        // An announced restart of the game has waited for the end of this match.
        if (KQ_UIBase.IsRestartPending)
        {
            GotoStartUI();
            return;
        }

        // A payment for the winning streak is still running.
        if (IsKeepingStreak)
            return;

        bool bPaysWithOdin = m_vArena.m_vRetry.m_eResource == KQ_ResourceType.odin;
        byte btFee = bPaysWithOdin ? ArenaMatching.OdinFee : ArenaMatching.KeyFee;
        Stage.OrNull()?.RetryArena(vStageCtrl, btFee);
    }

    public void CancelArenaMatch() => Stage.OrNull()?.Matching.CancelArenaMatch();

    private static void ResetPlayTime(Label vLabel) =>
        vLabel.SetFormat("text_key_ui_playtime_value", (int)PlayedSeconds / 60, (int)PlayedSeconds % 60);

    /// <summary>Opens the window. The view for fights between two players replaces the normal result.</summary>
    private void OpenForDuel(bool bWin, bool bPause, KQ_CharacterCtrl? vMainChar)
    {
        var eOutcome = bWin ? KQ_StageResult.Perfect : KQ_StageResult.Failed;
        InitWindow(bPause ? KQ_StageResult.Pause : eOutcome, bWin, vMainChar);
        Hide(m_vArenaInActiveGroup);
        Show(m_vArena);

        bool bIsDefeat = !bWin && !bPause;
        if (bIsDefeat)
        {
            Sounds.PlayMusic(null);
            Sounds.Play("defeat");
        }
    }

    /// <summary>Shows a headline, a note, the time, and names and faces of both players.</summary>
    private void ShowDuel(string strHeadlineKEY, string strNoteKEY)
    {
        Show(m_vArena.m_vDuel);
        SetDefaultButton(m_vArena.m_vExit);
        m_vArena.m_vDuelHeadline.SetFormat(strHeadlineKEY);
        m_vArena.m_vDuelNote.SetFormat(strNoteKEY);
        ResetPlayTime(m_vArena.m_vDuelTime);
        var vDuellists = (Stage.OrNull()?.Mode as OneOnOneMode)?.Duellists ?? [];
        foreach (var (i, (strName, strFace)) in vDuellists.Index())
        {
            m_vArena.m_vNames[i].Text = ColourTags.Escape(strName);
            m_vArena.m_vFaces[i].SpriteName = strFace;
            SetPartsActive(strFace != "", m_vArena.m_vFaces[i]);
        }
    }

    /// <summary>Shows as the headline whether a winning streak goes on or has ended.</summary>
    /// <param name="iWinCount">Number of victories in a row. After a defeat, the number before it.</param>
    private void ShowStreakHeadline(bool bWin, int iWinCount)
    {
        bool bIsStreak = iWinCount > 1;
        if (bWin)
        {
            string strWinKey = bIsStreak ? "text_key_ui_successive_ing" : "text_key_arena_victory";
            m_vArena.m_vHeadline.SetFormat(strWinKey, iWinCount);
        }
        else
        {
            string strDefeatKey = bIsStreak ? "text_key_ui_successive_break" : "text_key_arena_defeat";

            // The headline names the streak that one more victory would have made.
            int iMissedStreak = iWinCount + 1;
            m_vArena.m_vHeadline.SetFormat(strDefeatKey, iMissedStreak);
        }
    }

    /// <summary>Shows what the match has brought. A victory brings twice the rewards of a defeat.</summary>
    private void ShowArenaGains(bool bWin, int iGainPoint)
    {
        var eFee = KQ_ResMGR.a_inst.a_bArenaPremiumStart ? KQ_ShopPriceType.odin : KQ_ShopPriceType.arenakey;
        int iFactor = bWin ? 2 : 1;
        int iFame = ArenaMatching.DefeatRewardOf(eFee, KQ_ShopGoodsType.FamePoint) * iFactor;
        int iPotions = ArenaMatching.DefeatRewardOf(eFee, KQ_ShopGoodsType.potion) * iFactor;
        m_vArena.m_vPointGain.SetFormat(PlainValueKey, iGainPoint);
        m_vArena.m_vFameGain.SetFormat(PlainValueKey, iFame);
        m_vArena.m_vPotionGain.SetFormat(PlainValueKey, iPotions);

        // The hero's points already contain the gain, but the account's fame doesn't yet.
        ResetWealth(m_vArena.m_vPoints, Account.GetCharacterDB()?.a_iArenaPoint ?? 0);
        ArenaLeagues.ShowFame(m_vArena.m_vFame, lBefore: Account.GetResources(KQ_ResourceType.fame), lGained: iFame);
        ShowStreakBonus(bWin);
    }

    /// <summary>
    /// Shows the bonus points for the winning streak. After a defeat, they are shown as lost, such as "5 › 0".
    /// </summary>
    private void ShowStreakBonus(bool bWin)
    {
        int iBonus = ArenaStreak.BonusOf(m_iArenaSuccessiveWinCount);
        bool bLostBonus = !bWin && iBonus != 0;
        m_vArena.m_vBonus.SetFormat(bLostBonus ? "text_key_format_shift" : PlainValueKey, iBonus, 0);
        SetPartsActive(iBonus > 0, m_vArena.m_vStreakEffect);
    }

    /// <summary>Shows the price of the next match. The button is hidden if the player cannot pay it.</summary>
    private void ShowRetryPrice()
    {
        bool bUsesOdin = ArenaMatching.UseOdin();
        var eFee = bUsesOdin ? KQ_ShopPriceType.odin : KQ_ShopPriceType.arenakey;
        int iPrice = ArenaMatching.FindEntries(eFee).FirstOrDefault()?.a_iPriceValue ?? 0;
        SetPartsActive(!bUsesOdin || Account.a_lOdin >= iPrice, m_vArena.m_vRetry);
        m_vArena.m_vRetry.m_eResource = bUsesOdin ? KQ_ResourceType.odin : KQ_ResourceType.arena_key;
        m_vArena.m_vRetry.Show(iPrice);
    }

    /// <summary>Shows how many victories in a row the player still needs for the current mission.</summary>
    private void ShowStreakMission(int iStreak)
    {
        var vMission = KQ_MissionMGR
            .a_inst.GetConditionTypeMission(KQ_MissionType.loop, KQ_MissionConditionType.arena_winstreak)
            .FirstOrDefault(vStreakMission => !vStreakMission.a_bFinished);
        SetPartsActive(vMission != null, m_vArena.m_vRemainVictory);
        if (vMission == null)
            return;

        // A complete mission only waits for the player to claim its reward.
        int iMissingWins = vMission.a_bComplete ? 0 : vMission.a_vMissionData.a_iGoal - iStreak;
        m_vArena.m_vMission.a_vMission = vMission;
        m_vArena.m_vRemainVictory.SetFormat(
            iMissingWins < 1 ? "text_key_loop_mission_complete" : "text_key_format_remain_victory",
            iMissingWins
        );
    }
}

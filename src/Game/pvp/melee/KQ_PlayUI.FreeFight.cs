namespace Orvane.Game;

// Free fights. Each client counts the points of all players from the hits that the room server confirms, and shows the
// ranking at the end.
public partial class KQ_PlayUI
{
    [AssetName(typeof(SceneObject))]
    private const string EndCutscene = "Prefabs/Cutscene/Cutscene_game_end_call";

    private KQ_FreeFightResultCtrl? m_vFreeFightResultCtrl;
    private KQ_FreeFightNoticeCtrl? m_vFreeFightNoticeCtrl;

    /// <summary>The popup with the ranking, or null if it is closed.</summary>
    public KQ_FreeFightResultCtrl? a_vFreeFightResultCtrl => m_vFreeFightResultCtrl.OrNull();

    /// <summary>The revival popup after the death of the player's hero, or null.</summary>
    public KQ_RevivalCtrl? a_vRevivalUI { get; private set; }

    /// <summary>All players in the stage, the one with the most points first.</summary>
    internal List<KQ_CharacterCtrl> Standings =>
        [.. m_dicCHARs.Values.Where(vChar => vChar.Exists()).Order(Comparer<KQ_CharacterCtrl>.Create(Compare))];

    /// <summary>Whether hits and kills bring points now.</summary>
    private bool IsScoring => KQ_AccountCtrl.a_eFreeFightStatus == KQ_FreeFightStatusType.start && !Mode.IsOver;

    /// <summary>Sorts players by their points, the highest first.</summary>
    public static int Compare(KQ_CharacterCtrl vOne, KQ_CharacterCtrl vOther) =>
        vOther.a_iFreeFightPoint.CompareTo(vOne.a_iFreeFightPoint);

    public override void ResetFreeFightState(CS_MELEESTATUS_ACK vRecord)
    {
        base.ResetFreeFightState(vRecord);
        (Mode as RoundMode)?.OnStatus(vRecord);
    }

    /// <summary>Adds points for a hit on another player.</summary>
    /// <param name="fRate">Strength of the attack.</param>
    public void SetFreeFightAttackPonit(KQ_UnitBase vAttacker, float fRate)
    {
        if (!IsScoring)
            return;

        vAttacker.m_fFreeFightPoint += FreeFightPoints.OfHit(fRate, PointBonusOf(vAttacker));
        vAttacker.m_iFreeFightAttackCount++;
        UpdatePlayerListEntry(vAttacker);
        if (vAttacker == m_vMainChar)
            a_vGamePanel.OrNull()?.ResetMeleeGrade();
    }

    /// <summary>Adds points for a kill and counts the killing streak.</summary>
    public void FreeFightScore(KQ_CharacterCtrl vAttacker, KQ_CharacterCtrl vDefender)
    {
        if (!IsScoring)
            return;

        // Points are counted as fractions, but the player only sees whole numbers.
        int iShownPointsBefore = vAttacker.a_iFreeFightPoint;
        vAttacker.a_iContinuityKILL++;
        int iStreak = vAttacker.a_iContinuityKILL;
        vAttacker.a_iBestContinuityKILL = Math.Max(vAttacker.a_iBestContinuityKILL, iStreak);
        vAttacker.m_fFreeFightPoint += FreeFightPoints.OfKill(iStreak, PointBonusOf(vAttacker));
        UpdatePlayerListEntry(vAttacker);

        var vPanel = a_vGamePanel.OrNull();
        if (vAttacker != m_vMainChar || vPanel == null)
            return;

        vPanel.ResetMeleeGrade();
        vPanel.OnFreeFightKillBoard(
            iStreak,
            iPoint: vAttacker.a_iFreeFightPoint - iShownPointsBefore,
            iBestKILL: vAttacker.a_iBestContinuityKILL
        );
    }

    /// <summary>Sends the points of the player and of this client's bot.</summary>
    public override void SendCC_FREE_FIGHT_DATA(long lTargetID)
    {
        if (Mode is not FreeFightMode)
            return;

        SendCC_FREE_FIGHT_DATA(CheckSession(GROUP_TYPE.GAME_ROOM), m_vMainChar, lTargetID);
        SendCC_FREE_FIGHT_DATA(CheckSession(GROUP_TYPE.GAME_ROOM), GetBotChar(iIndex: 0), lTargetID);
    }

    /// <summary>Applies the points of another player, which their own client has sent.</summary>
    public void OnCC_FREE_FIGHT_DATA(CC_FREE_FIGHT_DATA vMSG)
    {
        var vChar = FindCHAR(vMSG.m_lUnitID).OrNull();
        bool bIsValid = float.IsFinite(vMSG.m_fFreeFightPoint);
        if (vChar == null || vChar == m_vMainChar || !bIsValid)
            return;

        vChar.m_fFreeFightPoint = vMSG.m_fFreeFightPoint;
        vChar.m_iFreeFightAttackCount = vMSG.m_iAttackCount;
        vChar.a_iContinuityKILL = vMSG.m_iContinuityKILL;
        vChar.a_iBestContinuityKILL = vMSG.m_iBestContinuityKILL;
    }

    /// <summary>Creates the banner for notices about buffs. Replaces one that is still open.</summary>
    public KQ_FreeFightNoticeCtrl? InitFreeFightNotice()
    {
        FreeFightNoticeClose();
        m_vFreeFightNoticeCtrl = AddItem<KQ_FreeFightNoticeCtrl>(KQ_Constant.m_strFreeFightNoticeCtrlUI, m_vGameUIs);
        return m_vFreeFightNoticeCtrl;
    }

    public void FreeFightPreBuffNotice(CS_MELEENOTICE_ACK vMSG) => InitFreeFightNotice().OrNull()?.PreBuffNotice(vMSG);

    public void FreeFightOnBuff(CS_MELEEBUFF_ACK vMSG) => InitFreeFightNotice().OrNull()?.OnBuffNotice(vMSG);

    public void FreeFightNoticeClose()
    {
        DestroyUI(m_vFreeFightNoticeCtrl.OrNull()?.Owner);
        m_vFreeFightNoticeCtrl = null;
    }

    /// <summary>Gives a player the buff that they have won. Returns whether they have it now.</summary>
    public bool OnFreeFightBuff(CS_MELEEBUFF_ACK vMSG)
    {
        var vChar = FindCHAR(vMSG.lAccountNo).OrNull();
        if (vChar == null)
            return false;

        vChar.a_vBuffCMD.AddBuff(vMSG.iBuffID, vMSG.iDuration, iCool: 0);
        vChar.m_vDynamicGaugeCtrl.OrNull()?.ResetFreeFightBuffICON(vMSG.iBuffID, vMSG.iDuration);
        return vChar.a_vBuffCMD.ContainsKey(vMSG.iBuffID);
    }

    /// <summary>Opens the ranking.</summary>
    /// <param name="bFinish">True for the final ranking. After the round, no other can be opened.</param>
    public void OnFreeFightPopUp(bool bFinish)
    {
        if (Mode.IsOver && !bFinish)
            return;

        DestroyUI(m_vFreeFightResultCtrl.OrNull()?.Owner);
        m_vFreeFightResultCtrl = AddPopup<KQ_FreeFightResultCtrl>(KQ_Constant.m_strFreeFightResult);
        m_vFreeFightResultCtrl.OrNull()?.ResetCTRL(m_vMainChar, Standings, bFinish);
    }

    /// <summary>
    /// Closes the ranking and returns whether it was open. The final ranking stays open, because it is the only way
    /// out.
    /// </summary>
    public bool CloseRanking()
    {
        bool bWasOpen = m_vFreeFightResultCtrl.Exists();
        if (bWasOpen && !Mode.IsOver)
        {
            DestroyUI(m_vFreeFightResultCtrl!.Owner);
            m_vFreeFightResultCtrl = null;
        }

        return bWasOpen;
    }

    /// <summary>
    /// Asks whether the player wants to give up the free fight. The question closes when the round ends, because the
    /// player gets the reward then. It stays open if the player's hero dies.
    /// </summary>
    public void ExitSTAGE()
    {
        var vQuestion = AskToConfirm(
            Localization.Get("text_key_ui_melee_exit_warning"),
            new Callback(this, nameof(GiveUpFreeFight)),
            "text_key_ui_quit"
        );
        StaysOpenWhile.Set(vQuestion, () => !Mode.IsOver);
    }

    /// <summary>
    /// Leaves the free fight. A countdown runs first, unless the hero is dead and cannot escape a fight that way.
    /// </summary>
    public void GiveUpFreeFight()
    {
        if (MainCharIsDead)
            GoToTown();
        else
            OnExitWaitingTown("text_key_ui_format_end_waitting");
    }

    /// <summary>Ends the round on this client and shows the final ranking.</summary>
    public void ResetFreeFightResult()
    {
        // Close the windows in which the player could still pause or be revived.
        CloseResultWindow();
        CloseRevivalUI(KQ_UnitType.Char, Account.a_lSerialNO);
        if (Mode is not FreeFightMode { IsOver: false } vRound)
            return;

        // Close the ranking first. Once the round is over, CloseRanking no longer closes it.
        CloseRanking();
        vRound.Close();

        ShowGameUIs(false);
        Start(FreeFightResult());
    }

    /// <summary>Waits until the final cutscene has ended, and opens the final ranking.</summary>
    public IEnumerator FreeFightResult()
    {
        var vCutscene = AddDynamicUI(EndCutscene, m_vPopupUIs);
        while (vCutscene.Exists())
            yield return null;

        OnFreeFightPopUp(bFinish: true);
    }

    /// <summary>Closes the revival popup if the given unit is the player's hero.</summary>
    public void CloseRevivalUI(KQ_UnitType eType, long lUnitID)
    {
        bool bIsOwnHero = eType == KQ_UnitType.Char && lUnitID == m_vMainChar.OrNull()?.a_lUnitID;
        if (!bIsOwnHero)
            return;

        DestroyUI(a_vRevivalUI.OrNull()?.Owner);
        a_vRevivalUI = null;
    }

    /// <summary>Opens the revival popup after the death of the player's hero.</summary>
    /// <param name="iStreak">The killing streak, which the player loses unless they pay for the revival.</param>
    internal void DoRevivalUI(KQ_StageData vRow, int iStreak)
    {
        bool bHasStreak = iStreak > 0;
        string strTextKey = bHasStreak ? "text_key_ui_melee_death_notice" : "text_key_ui_melee_death_default_notice";

        // For example: "One more for a streak of 5!"
        string? strNextStreak = bHasStreak
            ? Localization.Format("text_key_ui_melee_death_multi_kill_record", iStreak + 1)
            : null;
        CloseRanking();
        a_vRevivalUI = AddPopup<KQ_RevivalCtrl>(KQ_Constant.m_strRevivalUI);

        var onFreeRevival = new Callback(this, nameof(ExecRevival), false);
        var onPaidRevival = new Callback(this, nameof(ExecRevival), true);
        var onQuit = new Callback(this, nameof(ExitSTAGE));

        a_vRevivalUI
            .OrNull()
            ?.InitUI(
                KQ_MBType.TwoButton,
                Localization.Get(strTextKey),
                strNextStreak,
                vRow.a_fRevivalRemainSec,
                iNPC: 0,
                // The first value of each pair is for the button that quits, the second for the paid revival.
                vICONs: [IMAGE_TYPE.NONE, IMAGE_TYPE.odin_icon],
                vKEYs: ["text_key_ui_quit", "text_key_ui_revival"],
                vCOUNTs: [null, Localization.Format("text_key_ui_format_magnification_val_k", vRow.a_iRevivalCost)],
                vHighlights: [false, true],
                // This runs at the end of the countdown.
                vTimerDelegates: [onFreeRevival],
                vDelegates:
                [
                    [onQuit],
                    [onPaidRevival],
                ]
            );
    }

    /// <summary>Returns the additional points that a player gets from buffs, in percent.</summary>
    private static float PointBonusOf(KQ_UnitBase vUnit) =>
        vUnit.GetBuffOptionRate(KQ_BuffOptionType.melee_point, KQ_StatType.AP);
}

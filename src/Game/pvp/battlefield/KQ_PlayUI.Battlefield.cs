namespace Orvane.Game;

// A stage as battlefield: its status, the rising damage ("fury"), messages about kills, and votes.
public partial class KQ_PlayUI
{
    /// <summary>Number of minutes from which the time on a battlefield counts for missions.</summary>
    private const int MinWartimeMinutes = 5;

    // The damage rises twice while a boss lives. These are the indices of the times and factors in the table.
    private const int FirstRaise = 0;
    private const int SecondRaise = 1;

    /// <summary>Seconds that the player has spent in a field and that have not been counted for missions yet.</summary>
    private float m_fMissionTimer;

    /// <summary>False when the boss has died. The damage does not rise any more then.</summary>
    private bool m_bCanCoroutine = true;

    /// <summary>Seconds until the damage rises next.</summary>
    private float m_fBattleFieldBossGenTime;

    private Coroutine? m_vBattleFieldFuryCoroutine;
    private Coroutine? m_vKickVote;

    /// <summary>When and how much the damage rises on this battlefield. Null in any other stage.</summary>
    protected KQ_BattleFieldDefine? m_vBattleFieldDefineDATA =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_BattleFieldDefine>(KQ_ChartType.BattleFieldDefine, StageRow?.a_iID ?? 0);

    public void UpdateMissionTimer()
    {
        if (a_bIsField)
            m_fMissionTimer += Time.Delta;
    }

    /// <summary>
    /// Counts the minutes on the battlefield for missions. Returns false if they are still too few. They are then
    /// counted later.
    /// </summary>
    public bool AddMissionWartime()
    {
        int iMinutes = (int)(m_fMissionTimer / 60);
        if (iMinutes < MinWartimeMinutes)
            return false;

        m_fMissionTimer = 0;
        if (Mode is BattlefieldMode)
            KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.warzone_try, iMinutes);

        return true;
    }

    public override void ResetBattleFieldState(CS_BATTLEFIELDSTATUS_ACK vRecord)
    {
        base.ResetBattleFieldState(vRecord);
        BeforeBattlefieldState(vRecord);
        CalcBattlefieldFury(vRecord.iGenSecond);
    }

    /// <summary>
    /// Decides the battle when its time is over, or announces the extra time. In spite of this method's name, the
    /// account already has the new status.
    /// </summary>
    public void BeforeBattlefieldState(CS_BATTLEFIELDSTATUS_ACK vRecord)
    {
        if (Mode is not BattlefieldMode vBattle)
            return;

        switch ((KQ_BattleStatusType)vRecord.btStatus)
        {
            case KQ_BattleStatusType.reward:
                vBattle.Decide();
                break;
            case KQ_BattleStatusType.addition:
                AnnounceExtraTime(vRecord.iSecond);
                break;
        }
    }

    private void AnnounceExtraTime(int iSeconds)
    {
        var strText = Localization.Format("text_key_ui_battle_status_msg3", GetTimeToFormat(iSeconds));
        KQ_ChatCtrl.SystemNotice(strText);
        SimpleMessageBox(strText);
    }

    /// <summary>
    /// Sets <c>m_fDR</c>, the factor by which all damage on the battlefield is multiplied. It rises twice while a boss
    /// lives, and stays as it is when the boss has died.
    /// </summary>
    /// <param name="iGenSecond">
    /// Seconds since the boss has appeared. If the boss is dead, minus the number of seconds that it lived.
    /// </param>
    public void CalcBattlefieldFury(int iGenSecond)
    {
        // StopBattleFieldFury sets m_bCanCoroutine to false as soon as this client knows that the boss is dead.
        bool bIsDeathKnown = !m_bCanCoroutine;
        bool bIsBattleRunning = KQ_AccountCtrl.a_eBattleStatus == KQ_BattleStatusType.start;
        if (bIsDeathKnown || !bIsBattleRunning)
            return;

        var vField = m_vBattleFieldDefineDATA;
        if (vField == null || vField.a_iDmgIncreaseTIMEs.Length != KQ_BattleFieldDefine.kCOUNT)
            return;

        bool bDiedBeforePlayerCame = iGenSecond < 0;
        if (bDiedBeforePlayerCame)
        {
            KeepDamageOfDeadBoss(vField, iSecondsLived: -iGenSecond);
            return;
        }

        bool bHasRisenTwice = m_fDR == vField.a_fDmgIncreaseRATEs[SecondRaise];
        if (!bHasRisenTwice)
            RaiseDamageOverTime(vField, iSecondsLived: iGenSecond);
    }

    /// <summary>Sets the damage to what it was when the boss died, before the player came.</summary>
    private void KeepDamageOfDeadBoss(KQ_BattleFieldDefine vField, int iSecondsLived)
    {
        m_fDR = Math.Max(1, vField.GetRateByGenTime(iSecondsLived));
        StopBattleFieldFury();
    }

    /// <summary>Raises the damage to what it is now, and waits until it rises next.</summary>
    /// <param name="iSecondsLived">Seconds since the boss has appeared.</param>
    private void RaiseDamageOverTime(KQ_BattleFieldDefine vField, int iSecondsLived)
    {
        m_vBattleFieldFuryCoroutine?.Stop();
        int iFirstTime = vField.a_iDmgIncreaseTIMEs[FirstRaise];
        int iSecondTime = vField.a_iDmgIncreaseTIMEs[SecondRaise];
        if (iSecondsLived < iFirstTime)
        {
            WaitForFury(vField, iFirstTime - iSecondsLived);
        }
        else if (iSecondsLived < iSecondTime)
        {
            RaiseDamage(FirstRaise);
            WaitForFury(vField, iSecondTime - iSecondsLived);
        }
        else
        {
            RaiseDamage(SecondRaise);
        }
    }

    /// <param name="iSeconds">Seconds until the damage rises next.</param>
    private void WaitForFury(KQ_BattleFieldDefine vField, int iSeconds)
    {
        m_fBattleFieldBossGenTime = iSeconds;
        m_vBattleFieldFuryCoroutine = Start(BattleFieldFury(vField));
    }

    /// <summary>
    /// Waits until the damage rises next, and then raises it. Goes on until it has risen twice. It may already have
    /// risen once before.
    /// </summary>
    public IEnumerator BattleFieldFury(KQ_BattleFieldDefine vField)
    {
        // In spite of its name, this field contains the seconds until the damage rises next.
        yield return Wait.Seconds(m_fBattleFieldBossGenTime);

        // All damage is multiplied by m_fDR, which is 1 at first.
        bool bHasNotRisen = m_fDR == 1;
        if (bHasNotRisen)
        {
            RaiseDamage(FirstRaise);
            int[] vTimes = vField.a_iDmgIncreaseTIMEs;
            yield return Wait.Seconds(vTimes[SecondRaise] - vTimes[FirstRaise]);
        }

        // The level script may have set another factor, which then stays.
        bool bHasRisenOnce = m_fDR == vField.a_fDmgIncreaseRATEs[FirstRaise];
        if (bHasRisenOnce)
            RaiseDamage(SecondRaise);
    }

    /// <summary>Called when the boss has died. The damage stays as it is.</summary>
    public virtual void StopBattleFieldFury()
    {
        m_vBattleFieldFuryCoroutine?.Stop();
        m_bCanCoroutine = false;
    }

    /// <summary>
    /// Called when a player has reached one of the two numbers of kills that bring praise in the chat. Everybody in the
    /// room reads about the lower one, and the whole world about the higher one.
    /// </summary>
    public void AddKillMessage(KQ_CharacterCtrl? vChar)
    {
        var vRow = StageRow;
        if (!vChar.Exists() || vRow == null)
            return;

        int iKills = vChar.a_iKILL;
        string strPlayer = vChar.m_strNickName;
        int iKillsForWorldChat = (int)KQ_FormulaData.GetBattleFieldMessageKillCount(iSelect: 1);
        string strTextKey =
            iKills == iKillsForWorldChat ? "text_key_ui_battle_message_kill1" : "text_key_ui_battle_message_kill0";
        string strText = Localization.Format(strTextKey, iKills, strPlayer, Localization.Get(vRow.a_strNameKey));
        var eReceivers = iKills >= iKillsForWorldChat ? KQ_ChatInfo.World : GROUP_TYPE.GAME_ROOM;
        const SHOW_KIND NoSpecialKind = SHOW_KIND.Count;
        KQ_ChatCtrl.SendChat(eReceivers, strText, SHOW_TYPE.None, btGuild: 0, NoSpecialKind);
    }

    /// <summary>Starts the time of a vote.</summary>
    public void StartKickVote()
    {
        StopKickVote();
        m_vKickVote = Start(CountingKickVote());
    }

    public void StopKickVote() => m_vKickVote?.Stop();

    /// <summary>
    /// Sends the player's vote when the time is over. The panel of the vote counts as well, but not while it is hidden.
    /// </summary>
    public IEnumerator CountingKickVote()
    {
        yield return Wait.Seconds(KQ_BattleFieldData.VoteSeconds);
        a_vGamePanel.OrNull()?.a_vKickVoteCtrl.OrNull()?.OnClickButton(null);
    }

    /// <summary>Raises the damage of all players, and shows a banner about it.</summary>
    /// <param name="iStep"><see cref="FirstRaise"/> or <see cref="SecondRaise"/>.</param>
    private void RaiseDamage(int iStep)
    {
        m_fDR = m_vBattleFieldDefineDATA!.a_fDmgIncreaseRATEs[iStep];
        if (a_bOBJReady)
            ShowBanner(iStep == FirstRaise ? KQ_Constant.m_strBattleField200Call : KQ_Constant.m_strBattleField500Call);
    }

    /// <summary>
    /// Leaves the battlefield after the team has voted against the player. The player keeps what they have earned.
    /// </summary>
    private void LeaveAfterVote()
    {
        // The panel of the vote has a loader that leads to the town.
        var vLoader = a_vGamePanel.OrNull()?.a_vKickVoteCtrl.OrNull()?.Owner.Get<KQ_SceneLoader>();
        Start(SaveAndGo());

        IEnumerator SaveAndGo()
        {
            if (a_bGameStarted)
                yield return SubmitEarnings(bWon: false, onFinish: null);

            if (vLoader.Exists())
                vLoader.LoadScene();
            else
                GoToTown();
        }
    }
}

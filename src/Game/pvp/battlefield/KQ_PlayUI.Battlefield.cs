namespace Orvane.Game;

// A stage's share in the battlefield: its status, the furies, kill announcements and the kick vote.
public partial class KQ_PlayUI
{
    private const int LeastWartimeMinutes = 5;

    private float m_fMissionTimer;
    private bool m_bCanCoroutine = true;
    private float m_fBattleFieldBossGenTime;
    private Coroutine? m_vBattleFieldFuryCoroutine;
    private Coroutine? m_vKickVote;

    /// <summary>None in any other stage.</summary>
    protected KQ_BattleFieldDefine? m_vBattleFieldDefineDATA =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_BattleFieldDefine>(KQ_ChartType.BattleFieldDefine, Row?.a_iID ?? 0);

    public void UpdateMissionTimer() => m_fMissionTimer += a_bIsField ? Time.Delta : 0;

    /// <summary>
    /// Counts the minutes on a battlefield towards the missions. False while they are too few, and are kept.
    /// </summary>
    public bool AddMissionWartime()
    {
        var iMinutes = (int)(m_fMissionTimer / 60);
        if (iMinutes < LeastWartimeMinutes)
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

    public void BeforeBattlefieldState(CS_BATTLEFIELDSTATUS_ACK vRecord)
    {
        if (Mode is not BattlefieldMode vBattle)
            return;

        if (vRecord.btStatus == (byte)KQ_BattleStatusType.reward)
        {
            vBattle.Decide();
        }
        else if (vRecord.btStatus == (byte)KQ_BattleStatusType.addition)
        {
            var strText = Localization.Format("text_key_ui_battle_status_msg3", GetTimeToFormat(vRecord.iSecond));
            KQ_ChatCtrl.SystemNotice(strText);
            SimpleMessageBox(strText);
        }
    }

    /// <summary>Puts the player into the step that the field has reached after so many seconds.</summary>
    /// <param name="iGenSecond">Below 0 when a boss has fallen after so many: the rate has stayed there.</param>
    public void CalcBattlefieldFury(int iGenSecond)
    {
        if (
            KQ_AccountCtrl.a_eBattleStatus != KQ_BattleStatusType.start
            || !m_bCanCoroutine
            || m_vBattleFieldDefineDATA is not { a_iDmgIncreaseTIMEs: [var iFirst, var iSecond] } vField
        )
        {
            return;
        }

        if (iGenSecond < 0)
        {
            m_fDR = Math.Max(1, vField.GetRateByGenTime(-iGenSecond));
            StopBattleFieldFury();
            return;
        }

        if (m_fDR == vField.a_fDmgIncreaseRATEs[1])
            return;

        m_vBattleFieldFuryCoroutine?.Stop();
        if (iGenSecond >= iFirst)
            BeginFury(iGenSecond >= iSecond ? 1 : 0);

        m_fBattleFieldBossGenTime = Math.Max(0, (iGenSecond < iFirst ? iFirst : iSecond) - iGenSecond);
        if (m_fBattleFieldBossGenTime > 0)
            m_vBattleFieldFuryCoroutine = Start(BattleFieldFury(vField));
    }

    public IEnumerator BattleFieldFury(KQ_BattleFieldDefine vField)
    {
        yield return Wait.Seconds(m_fBattleFieldBossGenTime);
        if (m_fDR == 1)
        {
            BeginFury(0);
            yield return Wait.Seconds(
                m_fBattleFieldBossGenTime = vField.a_iDmgIncreaseTIMEs[1] - vField.a_iDmgIncreaseTIMEs[0]
            );
        }

        if (m_fDR == vField.a_fDmgIncreaseRATEs[0])
            BeginFury(1);
    }

    /// <summary>The boss has fallen, and the rate stays where it is.</summary>
    public virtual void StopBattleFieldFury()
    {
        m_vBattleFieldFuryCoroutine?.Stop();
        m_bCanCoroutine = false;
    }

    public void AddKillMessage(KQ_CharacterCtrl? vChar)
    {
        if (!vChar.Exists() || Row is not { } vRow)
            return;

        var (iKills, iGreat) = (vChar.a_iKILL, (int)KQ_FormulaData.GetBattleFieldMessageKillCount(1));
        var strText =
            iKills == iGreat
                ? Localization.Format(
                    "text_key_ui_battle_message_kill1",
                    iKills,
                    vChar.m_strNickName,
                    Localization.Get(vRow.a_strNameKey)
                )
                : Localization.Format("text_key_ui_battle_message_kill0", iKills, vChar.m_strNickName);
        KQ_ChatCtrl.SendChat(
            iKills >= iGreat ? KQ_ChatInfo.World : GROUP_TYPE.GAME_ROOM,
            strText,
            SHOW_TYPE.None,
            0,
            SHOW_KIND.Count
        );
    }

    public void StartKickVote()
    {
        StopKickVote();
        m_vKickVote = Start(CountingKickVote());
    }

    public void StopKickVote() => m_vKickVote?.Stop();

    /// <summary>The ballot's own countdown stands still while the controls are hidden.</summary>
    public IEnumerator CountingKickVote()
    {
        yield return Wait.Seconds(KQ_BattleFieldData.VoteSeconds);
        a_vGamePanel.OrNull()?.a_vKickVoteCtrl.OrNull()?.OnClickButton(null);
    }

    private void BeginFury(int iStep)
    {
        m_fDR = m_vBattleFieldDefineDATA!.a_fDmgIncreaseRATEs[iStep];
        if (a_bOBJReady)
            ShowBanner(iStep == 0 ? KQ_Constant.m_strBattleField200Call : KQ_Constant.m_strBattleField500Call);
    }

    // What he has earned until the vote stays his.
    private void LeaveExpelled()
    {
        var vLoader = a_vGamePanel.OrNull()?.a_vKickVoteCtrl.OrNull()?.Owner.Get<KQ_SceneLoader>();
        Start(SaveAndGo());

        IEnumerator SaveAndGo()
        {
            if (a_bGameStarted)
                yield return SubmitEarnings(bWon: false, null);

            if (vLoader.Exists())
                vLoader.LoadScene();
            else
                GoToTown();
        }
    }
}

namespace Orvane.Game;

// The free fight: every client scores all fighters from the room's answers, and shows the board at the end.
public partial class KQ_PlayUI
{
    [AssetName(typeof(SceneObject))]
    private const string EndCutscene = "Prefabs/Cutscene/Cutscene_game_end_call";

    private KQ_FreeFightResultCtrl? m_vFreeFightResultCtrl;
    private KQ_FreeFightNoticeCtrl? m_vFreeFightNoticeCtrl;

    /// <summary>The standings or the final board, while one is open.</summary>
    public KQ_FreeFightResultCtrl? a_vFreeFightResultCtrl => m_vFreeFightResultCtrl.OrNull();

    /// <summary>The popup of a fallen fighter while there is one.</summary>
    public KQ_RevivalCtrl? a_vRevivalUI { get; private set; }

    /// <summary>All who fight, the best of them first.</summary>
    internal List<KQ_CharacterCtrl> Standings =>
        [.. m_dicCHARs.Values.Where(vChar => vChar.Exists()).Order(Comparer<KQ_CharacterCtrl>.Create(Compare))];

    private bool IsScoring => KQ_AccountCtrl.a_eFreeFightStatus == KQ_FreeFightStatusType.start && !Mode.IsOver;

    public static int Compare(KQ_CharacterCtrl vOne, KQ_CharacterCtrl vOther) =>
        vOther.a_iFreeFightPoint.CompareTo(vOne.a_iFreeFightPoint);

    public override KQ_ChannelWaitingCtrl? CreateWaitingPopup()
    {
        var vCountdown = base.CreateWaitingPopup().OrNull();
        if (Mode is RoundMode && vCountdown != null && m_vMainChar.OrNull() is { } vHero)
            Truce.Set(vCountdown, vHero, GetBotChar(0).OrNull());
        return vCountdown;
    }

    public override void ResetFreeFightState(CS_MELEESTATUS_ACK vRecord)
    {
        base.ResetFreeFightState(vRecord);
        (Mode as RoundMode)?.OnStatus(vRecord);
    }

    public void SetFreeFightAttackPonit(KQ_UnitBase vAttacker, float fRate)
    {
        if (!IsScoring)
            return;

        vAttacker.m_fFreeFightPoint += FreeFightPoints.OfHit(fRate, PointBonusOf(vAttacker));
        vAttacker.m_iFreeFightAttackCount++;
        NotifyUpdate(vAttacker);
        if (vAttacker == m_vMainChar)
            a_vGamePanel.OrNull()?.ResetMeleeGrade();
    }

    public void FreeFightScore(KQ_CharacterCtrl vAttacker, KQ_CharacterCtrl vDefender)
    {
        if (!IsScoring)
            return;

        var (iStreak, iBefore) = (++vAttacker.a_iContinuityKILL, vAttacker.a_iFreeFightPoint);
        vAttacker.a_iBestContinuityKILL = Math.Max(vAttacker.a_iBestContinuityKILL, iStreak);
        vAttacker.m_fFreeFightPoint += FreeFightPoints.OfKill(iStreak, PointBonusOf(vAttacker));
        NotifyUpdate(vAttacker);
        if (vAttacker == m_vMainChar && a_vGamePanel.OrNull() is { } vPanel)
        {
            vPanel.ResetMeleeGrade();
            vPanel.OnFreeFightKillBoard(
                iStreak,
                vAttacker.a_iFreeFightPoint - iBefore,
                vAttacker.a_iBestContinuityKILL
            );
        }
    }

    public override void SendCC_FREE_FIGHT_DATA(long lTargetID)
    {
        if (Mode is not FreeFightMode)
            return;

        SendCC_FREE_FIGHT_DATA(CheckSession(GROUP_TYPE.GAME_ROOM), m_vMainChar, lTargetID);
        SendCC_FREE_FIGHT_DATA(CheckSession(GROUP_TYPE.GAME_ROOM), GetBotChar(0), lTargetID);
    }

    public void OnCC_FREE_FIGHT_DATA(CC_FREE_FIGHT_DATA vMSG)
    {
        if (
            FindCHAR(vMSG.m_lUnitID).OrNull() is not { } vChar
            || vChar == m_vMainChar
            || !float.IsFinite(vMSG.m_fFreeFightPoint)
        )
        {
            return;
        }

        (vChar.m_fFreeFightPoint, vChar.m_iFreeFightAttackCount) = (vMSG.m_fFreeFightPoint, vMSG.m_iAttackCount);
        (vChar.a_iContinuityKILL, vChar.a_iBestContinuityKILL) = (vMSG.m_iContinuityKILL, vMSG.m_iBestContinuityKILL);
    }

    public KQ_FreeFightNoticeCtrl? InitFreeFightNotice()
    {
        FreeFightNoticeClose();
        return m_vFreeFightNoticeCtrl = AddItem<KQ_FreeFightNoticeCtrl>(
            KQ_Constant.m_strFreeFightNoticeCtrlUI,
            m_vGameUIs
        );
    }

    public void FreeFightPreBuffNotice(CS_MELEENOTICE_ACK vMSG) => InitFreeFightNotice().OrNull()?.PreBuffNotice(vMSG);

    public void FreeFightOnBuff(CS_MELEEBUFF_ACK vMSG) => InitFreeFightNotice().OrNull()?.OnBuffNotice(vMSG);

    public void FreeFightNoticeClose()
    {
        DestroyUI(m_vFreeFightNoticeCtrl.OrNull()?.Owner);
        m_vFreeFightNoticeCtrl = null;
    }

    /// <summary>Answers whether its receiver now holds the buff.</summary>
    public bool OnFreeFightBuff(CS_MELEEBUFF_ACK vMSG)
    {
        if (FindCHAR(vMSG.lAccountNo).OrNull() is not { } vChar)
            return false;

        vChar.a_vBuffCMD.AddBuff(vMSG.iBuffID, vMSG.iDuration, 0);
        vChar.m_vDynamicGaugeCtrl.OrNull()?.ResetFreeFightBuffICON(vMSG.iBuffID, vMSG.iDuration);
        return vChar.a_vBuffCMD.ContainsKey(vMSG.iBuffID);
    }

    public void OnFreeFightPopUp(bool bFinish)
    {
        if (Mode.IsOver && !bFinish)
            return;

        DestroyUI(m_vFreeFightResultCtrl.OrNull()?.Owner);
        m_vFreeFightResultCtrl = AddPopup<KQ_FreeFightResultCtrl>(KQ_Constant.m_strFreeFightResult);
        m_vFreeFightResultCtrl.OrNull()?.ResetCTRL(m_vMainChar, Standings, bFinish);
    }

    /// <summary>False when no board is open. The final one stays: it is the only way out.</summary>
    public bool CloseFreeFightResult()
    {
        var bOpen = m_vFreeFightResultCtrl.Exists();
        if (bOpen && !Mode.IsOver)
        {
            DestroyUI(m_vFreeFightResultCtrl!.Owner);
            m_vFreeFightResultCtrl = null;
        }

        return bOpen;
    }

    /// <summary>
    /// Who was about to give up as the round ended has stayed to the end after all, and is paid. Who is felled
    /// meanwhile still wants to.
    /// </summary>
    public void ExitSTAGE() =>
        StaysOpenWhile.Set(
            AskToConfirm(
                Localization.Get("text_key_ui_melee_exit_warning"),
                new Callback(this, nameof(GiveUpFreeFight)),
                "text_key_ui_quit"
            ),
            () => !Mode.IsOver
        );

    /// <summary>Nobody can keep the fallen from leaving.</summary>
    public void GiveUpFreeFight()
    {
        if (MainCharIsDead)
            GoToTown();
        else
            OnExitWaitingTown("text_key_ui_format_end_waitting");
    }

    public void ResetFreeFightResult()
    {
        CloseResultWindow();
        CloseRevivalUI(KQ_UnitType.Char, Account.a_lSerialNO);
        if (Mode is not FreeFightMode { IsOver: false } vRound)
            return;

        CloseFreeFightResult();
        vRound.Close();
        ShowGameUIs(false);
        m_vCamera3D.OrNull()?.a_bFromStands = true;
        Start(FreeFightResult());
    }

    public IEnumerator FreeFightResult()
    {
        for (var vShow = AddDynamicUI(EndCutscene, m_vPopupUIs); vShow.Exists(); )
            yield return null;

        OnFreeFightPopUp(true);
    }

    public void CloseRevivalUI(KQ_UnitType eType, long lUnitID)
    {
        if (eType == KQ_UnitType.Char && lUnitID == m_vMainChar.OrNull()?.a_lUnitID)
        {
            DestroyUI(a_vRevivalUI.OrNull()?.Owner);
            a_vRevivalUI = null;
            m_vCamera3D.OrNull()?.a_bBesideWindow = false;
        }
    }

    /// <summary>
    /// The window lies under those that the player has open, or it would take the answer that he is about to give
    /// there.
    /// </summary>
    internal void DoRevivalUI(KQ_StageData vRow, int iStreak)
    {
        a_vRevivalUI = AddPopup<KQ_RevivalCtrl>(KQ_Constant.m_strRevivalUI);
        m_vCamera3D.OrNull()?.a_bBesideWindow = true;
        a_vRevivalUI
            .OrNull()
            ?.InitUI(
                KQ_MBType.TwoButton,
                Localization.Get(
                    iStreak < 1 ? "text_key_ui_melee_death_default_notice" : "text_key_ui_melee_death_notice"
                ),
                iStreak < 1 ? null : Localization.Format("text_key_ui_melee_death_multi_kill_record", iStreak + 1),
                vRow.a_fRevivalRemainSec,
                iNPC: 0,
                [IMAGE_TYPE.NONE, IMAGE_TYPE.odin_icon],
                ["text_key_ui_quit", "text_key_ui_revival"],
                [null, Localization.Format("text_key_ui_format_magnification_val_k", vRow.a_iRevivalCost)],
                [false, true],
                [new Callback(this, nameof(ExecRevival), false)],
                [
                    [new Callback(this, nameof(ExitSTAGE))],
                    [new Callback(this, nameof(ExecRevival), true)],
                ]
            );
    }

    private static float PointBonusOf(KQ_UnitBase vUnit) =>
        vUnit.GetBuffOptionRate(KQ_BuffOptionType.melee_point, KQ_StatType.AP);
}

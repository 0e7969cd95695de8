namespace Orvane.Game;

/// <summary>Who else is in a trial and how much of the boss each has taken, and who could be asked to come.</summary>
public class KQ_SubjugatePlayerListCtrl : FieldPlayerList
{
    /// <summary>The player's own share.</summary>
    [Needed] public Label m_vContribute = null!;
    [Needed] public KQ_PlayerListCtrl m_vPlayerListCtrl = null!;
    [Needed] public KQ_InvitePlayerListCtrl m_vInvitePlayerListCtrl = null!;

    private bool m_bInitFlag;
    private int m_iShownPercent = -1;

    public KQ_PlayerListCtrl a_vPlayerListCtrl => m_vPlayerListCtrl;

    public override KQ_InvitePlayerListCtrl? a_vInvitePlayerListCtrl => m_vInvitePlayerListCtrl;

    /// <summary>Opens the list of those who can be invited, or closes it.</summary>
    public void OnButtonPlayerList()
    {
        m_vInvitePlayerListCtrl.Owner.SetActive(!m_vInvitePlayerListCtrl.Owner.Active);
        if (m_vInvitePlayerListCtrl.Owner.Active)
            m_vInvitePlayerListCtrl.ResetCtrl(KQ_MercenaryType.All);
    }

    public void InitCtrl()
    {
        if (m_bInitFlag)
            return;
        m_bInitFlag = true;
        m_vPlayerListCtrl.InitCtrl(KQ_TeamType.Blue);
        m_vPlayerListCtrl.SetTitleLabel(Stage?.a_vStageDB?.a_vStageData?.a_strNameKey ?? "text_key_ui_playlist_trialofvalor");
        m_vPlayerListCtrl.SortToMercenary();
    }

    public override void Notify(KQ_NotifyType eNotify, long lUnitID, long lHostID, bool bMercenarySkill, bool bComeBackPlayer)
    {
        if (Stage is not { } vStage || !vStage.a_vMainChar.Exists())
            return;
        InitCtrl();
        if (lUnitID != vStage.a_vMainChar.m_lUnitID)
            m_vPlayerListCtrl.Notify(eNotify, vStage.FindCHAR(lUnitID), lHostID, bMercenarySkill, bComeBackPlayer);
    }

    public override void SetContributeLabel(long lUnitID, float fPercent)
    {
        fPercent = Math.Min(100, fPercent);
        var bEarned = fPercent >= KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.subjugate);
        if (lUnitID == Account.a_lSerialNO)
            ShowOwn((int)fPercent, bEarned);
        else
            m_vPlayerListCtrl.SetContributeLabel(lUnitID, fPercent, bEarned);
    }

    public override void InitContributeLabel()
    {
        ShowOwn(0, false);
        m_vPlayerListCtrl.SetContributeLabel(0, false);
    }

    public override int GetMercenaryCount() => m_vPlayerListCtrl.GetMercenaryCount();

    private void ShowOwn(int iPercent, bool bEarned)
    {
        m_vContribute.Colour = Theme.Colours[bEarned ? "accent" : "text2"];
        if (iPercent != m_iShownPercent)
            m_vContribute.SetNumbers("text_key_format_contribution", m_iShownPercent = iPercent);
    }
}

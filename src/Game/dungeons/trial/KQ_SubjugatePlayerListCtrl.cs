namespace Orvane.Game;

/// <summary>
/// Lists the players in a trial with their shares of the damage to the boss. A second list shows the players who can be
/// invited.
/// </summary>
public class KQ_SubjugatePlayerListCtrl : FieldPlayerList
{
    /// <summary>The player's own share of the damage, in percent.</summary>
    [Needed]
    public Label m_vOwnShare = null!;

    [Needed]
    public KQ_PlayerListCtrl m_vPlayerListCtrl = null!;

    [Needed]
    public KQ_InvitePlayerListCtrl m_vInvitePlayerListCtrl = null!;

    private bool m_bInitFlag;
    private int m_iShownPercent = -1;

    public KQ_PlayerListCtrl a_vPlayerListCtrl => m_vPlayerListCtrl;

    public override KQ_InvitePlayerListCtrl? a_vInvitePlayerListCtrl => m_vInvitePlayerListCtrl;

    /// <summary>Opens or closes the list of players who can be invited.</summary>
    public void OnButtonPlayerList()
    {
        bool bOpen = !m_vInvitePlayerListCtrl.Owner.Active;
        m_vInvitePlayerListCtrl.Owner.SetActive(bOpen);
        if (bOpen)
            m_vInvitePlayerListCtrl.ResetCtrl(KQ_MercenaryType.All);
    }

    public void InitCtrl()
    {
        if (m_bInitFlag)
            return;

        m_bInitFlag = true;
        m_vPlayerListCtrl.InitCtrl(KQ_TeamType.Blue);
        string? strMapNameKey = Stage?.a_vStageDB?.a_vStageData?.a_strNameKey;
        m_vPlayerListCtrl.SetTitleLabel(strMapNameKey ?? "text_key_ui_playlist_trialofvalor");
        m_vPlayerListCtrl.SortToMercenary();
    }

    public override void Notify(
        KQ_NotifyType eNotify,
        long lUnitID,
        long lHostID,
        bool bMercenarySkill,
        bool bComeBackPlayer
    )
    {
        var vStage = Stage;
        if (vStage == null || !vStage.a_vMainChar.Exists())
            return;

        InitCtrl();
        bool bOtherPlayer = lUnitID != vStage.a_vMainChar.m_lUnitID;
        if (bOtherPlayer)
            m_vPlayerListCtrl.Notify(eNotify, vStage.FindCHAR(lUnitID), lHostID, bMercenarySkill, bComeBackPlayer);
    }

    public override void SetContributeLabel(long lUnitID, float fPercent)
    {
        fPercent = Math.Min(100, fPercent);
        bool bEarnsReward = fPercent >= KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.subjugate);
        if (lUnitID == Account.a_lSerialNO)
            ShowOwnShare((int)fPercent, bEarnsReward);
        else
            m_vPlayerListCtrl.SetContributeLabel(lUnitID, fPercent, bEarnsReward);
    }

    public override void InitContributeLabel()
    {
        ShowOwnShare(iPercent: 0, bEarnsReward: false);
        m_vPlayerListCtrl.SetContributeLabel(fPercent: 0, bEarned: false);
    }

    public override int GetMercenaryCount() => m_vPlayerListCtrl.GetMercenaryCount();

    private void ShowOwnShare(int iPercent, bool bEarnsReward)
    {
        m_vOwnShare.Colour = Theme.Colours[bEarnsReward ? "accent" : "text2"];
        if (iPercent == m_iShownPercent)
            return;

        m_iShownPercent = iPercent;
        m_vOwnShare.SetNumbers("text_key_format_contribution", iPercent);
    }
}

namespace Orvane.Game;

/// <summary>Both teams of a battlefield or a plunder, the player's own score, and those whom he could invite.</summary>
public class KQ_BattlefieldPlayerListCtrl : FieldPlayerList
{
    private const int MostQuietKills = 4;

    /// <summary>By <see cref="KQ_Label"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>The own team's, and the other's.</summary>
    [Needed]
    public KQ_PlayerListCtrl m_vLeftPlayerList = null!,
        m_vRightPlayerList = null!;

    [Needed]
    public KQ_InvitePlayerListCtrl m_vInvitePlayerListCtrl = null!;

    /// <summary>By <see cref="KQ_View"/>.</summary>
    public SceneObject?[]? m_vView;

    /// <summary>They switch between the views, where players may come and go.</summary>
    public SceneObject?[]? m_vViewButton;

    /// <summary>The player's own score, which stands where the boss falls.</summary>
    public SceneObject? m_vScore;

    private KQ_TeamType m_eMyTeam = KQ_TeamType.None;
    private (int Kills, int Deaths) m_vShownScore = (-1, -1);
    private int m_iShownPercent = -1;

    public enum KQ_Label
    {
        kill,
        death,
        contribute,
        count,
    }

    public enum KQ_View
    {
        player,
        invite,
        count,
    }

    public KQ_PlayerListCtrl a_vLeftPlayerList => m_vLeftPlayerList;

    public KQ_PlayerListCtrl a_vRightPlayerList => m_vRightPlayerList;

    public override KQ_InvitePlayerListCtrl? a_vInvitePlayerListCtrl => m_vInvitePlayerListCtrl;

    public Label? GetLabel(KQ_Label eLabel) => m_vLabels.At((int)eLabel);

    public SceneObject? GetView(KQ_View eView) => m_vView.At((int)eView);

    public void InitCtrl()
    {
        if (m_eMyTeam != KQ_TeamType.None || Stage is not { } vStage || vStage.a_vMainChar.OrNull() is not { } vMain)
            return;

        m_eMyTeam = (KQ_TeamType)vMain.m_btTEAM;
        m_vLeftPlayerList.InitCtrl(m_eMyTeam);
        m_vRightPlayerList.InitCtrl(m_eMyTeam == KQ_TeamType.Blue ? KQ_TeamType.Red : KQ_TeamType.Blue);
        if (vStage.a_bIsField)
            Array.ForEach(m_vViewButton ?? [], vButton => vButton.OrNull()?.SetActive(true));

        ResetCtrl();
    }

    public void ResetCtrl() => m_vView.ShowOnly((int)KQ_View.player);

    public void ResetKillDeath()
    {
        if (Stage is not { } vStage || vStage.a_vMainChar.OrNull() is not { } vMain)
            return;

        if (m_vShownScore != (vMain.a_iKILL, vMain.a_iDEATH))
        {
            m_vShownScore = (vMain.a_iKILL, vMain.a_iDEATH);
            ResetFormatKEY(GetLabel(KQ_Label.kill), "text_key_ui_format_kill", vMain.a_iKILL);
            ResetFormatKEY(GetLabel(KQ_Label.death), "text_key_ui_format_death", vMain.a_iDEATH);
            GetLabel(KQ_Label.kill)
                .OrNull()
                ?.Colour = Theme.Colours[vMain.a_iKILL > MostQuietKills ? "accent" : "success"];
        }

        if ((vStage.Mode as PlunderMode)?.ShareOf(vMain) is { } iShare)
            SetContributeLabel(vMain.m_lUnitID, iShare);
    }

    public override void Notify(
        KQ_NotifyType eNotify,
        long lUnitID,
        long lHostID,
        bool bMercenarySkill,
        bool bComeBackPlayer
    ) => Notify(eNotify, lUnitID);

    public void Notify(KQ_NotifyType eNotify, long lUnitID)
    {
        if (Stage?.a_vMainChar.OrNull()?.m_lUnitID == lUnitID)
        {
            ResetKillDeath();
        }
        else
        {
            InitCtrl();
            NotifyProcess(eNotify, lUnitID);
        }
    }

    public void NotifyProcess(KQ_NotifyType eNotify, long lUnitID)
    {
        if (Stage is not { } vStage || vStage.FindCHAR(lUnitID).OrNull() is not { } vChar)
            return;

        if (eNotify == KQ_NotifyType.Join)
        {
            vChar.a_eRelationType = vStage.Mode.RelationOf(
                vChar.m_btTEAM,
                vStage.a_vMainChar.OrNull()?.m_btTEAM ?? byte.MaxValue
            );
            if (vStage.a_vStageDB?.a_vStageData?.a_vStageBattleFieldData is { } vField)
                vChar.a_fNOTATTACKTIME = vField.a_fNoActionTime;
        }

        var vList = (int)m_vLeftPlayerList.a_eTeamType == vChar.m_btTEAM ? m_vLeftPlayerList : m_vRightPlayerList;
        if ((int)vList.a_eTeamType == vChar.m_btTEAM)
            vList.Notify(eNotify, vChar, 0, bMercenarySkill: true, bComeBackPlayer: false);
    }

    public override void SetContributeLabel(long lUnitID, float fPercent)
    {
        fPercent = Math.Min(100, fPercent);
        var bEarned = fPercent >= KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.battlefield);
        if (lUnitID == Account.a_lSerialNO)
            ShowOwnShare((int)fPercent, bEarned);
        else
            m_vLeftPlayerList.SetContributeLabel(lUnitID, fPercent, bEarned);
    }

    public override void InitContributeLabel()
    {
        ShowOwnShare(0, false);
        m_vLeftPlayerList.SetContributeLabel(0, false);
    }

    public void OnButtonPlayerList()
    {
        InitCtrl();
        ResetKillDeath();
        m_vLeftPlayerList.ResetCtrl();
        m_vRightPlayerList.ResetCtrl();
    }

    public void OnButtonInvite()
    {
        m_vView.ShowOnly((int)KQ_View.invite);
        m_vInvitePlayerListCtrl.ResetCtrl(KQ_MercenaryType.Community);
    }

    public void OnButtonEscape()
    {
        ResetCtrl();
        m_vLeftPlayerList.ResetCtrl();
    }

    private void ShowOwnShare(int iPercent, bool bEarned)
    {
        GetLabel(KQ_Label.contribute).OrNull()?.Colour = Theme.Colours[bEarned ? "accent" : "text2"];
        if (iPercent != m_iShownPercent)
            ResetFormatKEY(GetLabel(KQ_Label.contribute), "text_key_format_contribution", m_iShownPercent = iPercent);
    }
}

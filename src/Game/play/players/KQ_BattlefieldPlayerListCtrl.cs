namespace Orvane.Game;

/// <summary>
/// Player list of a battlefield or a plunder: both teams, the player's own score, and players who can be invited.
/// </summary>
public class KQ_BattlefieldPlayerListCtrl : FieldPlayerList
{
    // From the next kill on, the number of kills gets another colour.
    private const int MaxNormalKills = 4;

    /// <summary>Labels of the player's own score. The index is a <see cref="KQ_Label"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>Lists of the player's own team, and of the other team.</summary>
    [Needed]
    public KQ_PlayerListCtrl m_vLeftPlayerList = null!,
        m_vRightPlayerList = null!;

    /// <summary>List of the players who can be invited.</summary>
    [Needed]
    public KQ_InvitePlayerListCtrl m_vInvitePlayerListCtrl = null!;

    /// <summary>Both views of the list. The index is a <see cref="KQ_View"/>.</summary>
    public SceneObject?[]? m_vView;

    /// <summary>Buttons that switch between the views. Shown only in a field, in which players come and go.</summary>
    public SceneObject?[]? m_vViewButton;

    private KQ_TeamType m_eMyTeam = KQ_TeamType.None;

    // Values that the labels show now.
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

    /// <summary>Sets up both teams as soon as the player has one. Later calls do nothing.</summary>
    public void InitCtrl()
    {
        var isInitialised = m_eMyTeam != KQ_TeamType.None;
        if (isInitialised || Stage is not { } vStage || vStage.a_vMainChar.OrNull() is not { } vMain)
            return;

        m_eMyTeam = (KQ_TeamType)vMain.m_btTEAM;
        m_vLeftPlayerList.InitCtrl(m_eMyTeam);
        m_vRightPlayerList.InitCtrl(m_eMyTeam == KQ_TeamType.Blue ? KQ_TeamType.Red : KQ_TeamType.Blue);

        // The buttons switch between the two views of the list. Only in a field, in which players come and go, are both
        // needed.
        if (vStage.a_bIsField)
            Array.ForEach(m_vViewButton ?? [], vButton => vButton.OrNull()?.SetActive(true));

        ResetCtrl();
    }

    /// <summary>Shows the players of the stage, not those who can be invited.</summary>
    public void ResetCtrl() => m_vView.ShowOnly((int)KQ_View.player);

    /// <summary>Shows the player's own kills and deaths, and in a plunder their share of the damage.</summary>
    public void ResetKillDeath()
    {
        if (Stage is not { } vStage || vStage.a_vMainChar.OrNull() is not { } vMain)
            return;

        if (m_vShownScore != (vMain.a_iKILL, vMain.a_iDEATH))
        {
            m_vShownScore = (vMain.a_iKILL, vMain.a_iDEATH);
            ResetFormatKEY(GetLabel(KQ_Label.kill), "text_key_ui_format_kill", vMain.a_iKILL);
            ResetFormatKEY(GetLabel(KQ_Label.death), "text_key_ui_format_death", vMain.a_iDEATH);

            // Many kills stand out by their colour.
            var strColour = vMain.a_iKILL > MaxNormalKills ? "accent" : "success";
            GetLabel(KQ_Label.kill).OrNull()?.Colour = Theme.Colours[strColour];
        }

        if ((vStage.Mode as PlunderMode)?.CoreDamagePercentOf(vMain) is { } iShare)
            SetContributeLabel(vMain.m_lUnitID, iShare);
    }

    public override void Notify(
        KQ_NotifyType eNotify,
        long lUnitID,
        long lHostID,
        bool bMercenarySkill,
        bool bComeBackPlayer
    ) => Notify(eNotify, lUnitID);

    /// <summary>Updates the player's own score, or the entry of another player.</summary>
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

    /// <summary>Adds, updates or removes another player's entry in the list of their team.</summary>
    public void NotifyProcess(KQ_NotifyType eNotify, long lUnitID)
    {
        if (Stage is not { } vStage || vStage.FindCHAR(lUnitID).OrNull() is not { } vChar)
            return;

        if (eNotify == KQ_NotifyType.Join)
            InitNewPlayer(vStage, vChar);

        // A player without a team is in neither list.
        if (vChar.m_btTEAM == (int)m_vLeftPlayerList.a_eTeamType)
            Notify(m_vLeftPlayerList);
        else if (vChar.m_btTEAM == (int)m_vRightPlayerList.a_eTeamType)
            Notify(m_vRightPlayerList);

        // Nobody on a battlefield is a mercenary, so bMercenarySkill has no effect.
        void Notify(KQ_PlayerListCtrl vList) =>
            vList.Notify(eNotify, vChar, lHostID: 0, bMercenarySkill: true, bComeBackPlayer: false);
    }

    /// <summary>Sets whether a new player is an enemy, and how long they may be inactive.</summary>
    private static void InitNewPlayer(KQ_PlayUI vStage, KQ_CharacterCtrl vChar)
    {
        var btOwnTeam = vStage.a_vMainChar.OrNull()?.m_btTEAM ?? byte.MaxValue;
        vChar.a_eRelationType = vStage.Mode.RelationOf(vChar.m_btTEAM, btOwnTeam);

        // After these seconds without an attack, the others can vote to remove the player.
        if (vStage.a_vStageDB?.a_vStageData?.a_vStageBattleFieldData is { } vField)
            vChar.a_fNOTATTACKTIME = vField.a_fNoActionTime;
    }

    /// <summary>
    /// Shows a share of the damage to the boss: the player's own beside their score, that of an ally in their entry.
    /// </summary>
    public override void SetContributeLabel(long lUnitID, float fPercent)
    {
        fPercent = Math.Min(100, fPercent);
        var isEnoughForReward = fPercent >= KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.battlefield);
        if (lUnitID == Account.a_lSerialNO)
            ShowOwnShare((int)fPercent, isEnoughForReward);
        else
            m_vLeftPlayerList.SetContributeLabel(lUnitID, fPercent, isEnoughForReward);
    }

    public override void InitContributeLabel()
    {
        ShowOwnShare(iPercent: 0, bEnoughForReward: false);
        m_vLeftPlayerList.SetContributeLabel(fPercent: 0, bEarned: false);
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

    /// <summary>Returns from the players who can be invited to those of the stage.</summary>
    public void OnButtonEscape()
    {
        ResetCtrl();
        m_vLeftPlayerList.ResetCtrl();
    }

    private void ShowOwnShare(int iPercent, bool bEnoughForReward)
    {
        GetLabel(KQ_Label.contribute).OrNull()?.Colour = Theme.Colours[bEnoughForReward ? "accent" : "text2"];
        if (iPercent == m_iShownPercent)
            return;

        m_iShownPercent = iPercent;
        ResetFormatKEY(GetLabel(KQ_Label.contribute), "text_key_format_contribution", iPercent);
    }
}

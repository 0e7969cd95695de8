namespace Orvane.Game;

/// <summary>List of the other players in a free fight. All of them are enemies.</summary>
public class KQ_FreeFightPlayerListCtrl : FieldPlayerList
{
    [Needed]
    public KQ_PlayerListCtrl m_vPlayerListCtrl = null!;

    private bool m_bInitFlag;

    public override KQ_InvitePlayerListCtrl? a_vInvitePlayerListCtrl => null;

    public void InitCtrl()
    {
        if (m_bInitFlag)
            return;

        m_bInitFlag = true;
        m_vPlayerListCtrl.InitCtrl(KQ_TeamType.Red);
        m_vPlayerListCtrl.SetTitleLabel(
            Stage.OrNull()?.a_vStageDB?.a_vStageData?.a_strNameKey ?? "text_key_ui_melee_instance_field"
        );
    }

    /// <summary>
    /// Updates the list when a player has joined, left or changed. Ignores the player of this client.
    /// </summary>
    public override void Notify(
        KQ_NotifyType eNotify,
        long lUnitID,
        long lHostID,
        bool bMercenarySkill,
        bool bComeBackPlayer
    )
    {
        InitCtrl();
        if (lUnitID != Account.a_lSerialNO)
            NotifyProcess(eNotify, lUnitID);
    }

    public void NotifyProcess(KQ_NotifyType eNotify, long lUnitID)
    {
        var vChar = Stage.OrNull()?.FindCHAR(lUnitID);
        vChar.OrNull()?.a_eRelationType = KQ_RelationType.enemy;
        m_vPlayerListCtrl.Notify(eNotify, vChar, lHostID: 0, bMercenarySkill: true, bComeBackPlayer: false);
    }

    public void OnButtonPlayerList()
    {
        InitCtrl();
        m_vPlayerListCtrl.ResetCtrl();
    }
}

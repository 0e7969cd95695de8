namespace Orvane.Game;

// What the modes in which players fight each other keep on a shared screen.
public partial class KQ_UIBaseMMO
{
    /// <summary>An arena is waiting to try its match again, and runs its frames without a room.</summary>
    protected bool m_bArenaWaitRetry;

    protected KQ_FieldPlayerListItemCtrl? m_vTargetCharCtrl;

    /// <summary>The entry of the player whom automatic play hunts.</summary>
    public KQ_FieldPlayerListItemCtrl? a_vTargetCharCtrl => m_vTargetCharCtrl.OrNone();

    public void ResetTargetCharCtrl(KQ_FieldPlayerListItemCtrl? vEntry)
    {
        m_vMainChar.OrNone()?.ResetAutoNavBASE(vEntry.OrNone()?.a_vCharCtrl);
        m_vTargetCharCtrl = vEntry;
    }

    /// <summary>A stage may impose a core level on every character in it.</summary>
    public virtual void RevCoreLevel(KQ_CharacterDB? vDB) { }

    public virtual void OnCC_ARENAGIVEUP(CC_ARENAGIVEUP vMSG) { }

    public virtual void SendCC_MERCENARY_SKILL_STATE(
        long lTargetID, bool bMercenarySkill, bool bReply, byte btNotifyType, bool bComeBackPlayer)
    {
        if (!m_vMainChar.Exists())
            return;

        RoomOfScreen?.SendCS_BROADCASTING(lTargetID, new CC_MERCENARYSTATE
        {
            lUnitID = m_vMainChar.m_lUnitID,
            lTargetID = lTargetID,
            bMercenarySKILL = bMercenarySkill,
            bReply = bReply,
            btNotifyType = btNotifyType,
            bComeBackPlayer = bComeBackPlayer,
        });
    }
}

namespace Orvane.Game;

/// <summary>The players of a battlefield, a free fight or a subjugation.</summary>
public abstract class FieldPlayerList : KQ_SimpleComp
{
    public abstract KQ_InvitePlayerListCtrl? a_vInvitePlayerListCtrl { get; }

    /// <summary>Shows a player's share of the damage to the boss.</summary>
    public virtual void SetContributeLabel(long lUnitID, float fPercent) { }

    public virtual void InitContributeLabel() { }

    /// <summary>Those who serve the player.</summary>
    public virtual int GetMercenaryCount() => 0;

    /// <summary>Only the list of a subjugation looks at more than the notice and the player.</summary>
    public virtual void Notify(
        KQ_NotifyType eNotify,
        long lUnitID,
        long lHostID,
        bool bMercenarySkill,
        bool bComeBackPlayer
    ) { }
}

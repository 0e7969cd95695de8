namespace Orvane.Game;

// What the sessions ask of the windows of shared battles. A class stays abstract until its window and template are built.

/// <summary>The players of a battlefield or of a subjugation.</summary>
public abstract partial class FieldPlayerList : KQ_SimpleComp
{
    public abstract KQ_InvitePlayerListCtrl? a_vInvitePlayerListCtrl { get; }

    /// <summary>Shows a player's share of the damage to the boss.</summary>
    public virtual void SetContributeLabel(long lUnitID, float fPercent) { }

    public virtual void InitContributeLabel() { }

    /// <summary>Only the list of a subjugation looks at more than the notice and the player.</summary>
    public virtual void Notify(KQ_NotifyType eNotify, long lUnitID, long lHostID, bool bMercenarySkill, bool bComeBackPlayer) { }
}

namespace Orvane.Game;

/// <summary>
/// List of the players in a battlefield, a free fight or a trial. Each mode has its own list, which gets all notices of
/// the stage.
/// </summary>
public abstract class FieldPlayerList : KQ_SimpleComp
{
    /// <summary>List of the players who can be invited, or null if the mode has none.</summary>
    public abstract KQ_InvitePlayerListCtrl? a_vInvitePlayerListCtrl { get; }

    /// <summary>Shows how much of the damage to the boss a player has done, in percent.</summary>
    public virtual void SetContributeLabel(long lUnitID, float fPercent) { }

    /// <summary>Shows that nobody has done any damage to the boss yet.</summary>
    public virtual void InitContributeLabel() { }

    /// <summary>Number of mercenaries in the list whom the player has hired.</summary>
    public virtual int GetMercenaryCount() => 0;

    /// <summary>
    /// Called when a player has joined, left or changed. The last three parameters matter only in a trial, which has
    /// mercenaries.
    /// </summary>
    public virtual void Notify(
        KQ_NotifyType eNotify,
        long lUnitID,
        long lHostID,
        bool bMercenarySkill,
        bool bComeBackPlayer
    ) { }
}

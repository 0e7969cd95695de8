namespace Orvane.Game;

// With whom one plays, and against whom.
internal abstract partial class StageMode
{
    /// <summary>Others play too, or a copy of one does. There the ancient skill is not ready from the start.</summary>
    public virtual bool HasOtherPlayers => false;

    /// <summary>Players fight players, and names and lives show whose they are.</summary>
    public virtual bool IsPvp => false;

    /// <summary>Nobody has a side, and whoever else is there is an enemy.</summary>
    public virtual bool IsFreeForAll => false;

    /// <summary>A mark on the plate tells the team.</summary>
    public virtual bool MarksTeams => true;

    /// <summary>The player needs a plate of his own only where it tells the others something.</summary>
    public virtual bool ShowsOwnPlate => HasOtherPlayers;

    public virtual KQ_RelationType RelationOf(byte btTeam, byte btOwnTeam) =>
        btTeam == btOwnTeam ? KQ_RelationType.alliance : KQ_RelationType.enemy;
}

namespace Orvane.Game;

// Who plays together, and who against each other.
internal abstract partial class StageMode
{
    /// <summary>
    /// True if other players take part, or a copy of one. The ancient skill is then not ready at the start.
    /// </summary>
    public virtual bool HasOtherPlayers => false;

    /// <summary>True if players fight each other. Names and health bars then have the colours of the teams.</summary>
    public virtual bool IsPvp => false;

    /// <summary>True if there are no teams, and all other players are enemies.</summary>
    public virtual bool IsFreeForAll => false;

    /// <summary>True if a mark beside the names shows the team.</summary>
    public virtual bool MarksTeams => true;

    /// <summary>True if the player's own hero has a name and a health bar above their head.</summary>
    public virtual bool ShowsOwnPlate => HasOtherPlayers;

    /// <summary>Whether a team is an ally or an enemy of the player's own team.</summary>
    public virtual KQ_RelationType RelationOf(byte btTeam, byte btOwnTeam) =>
        btTeam == btOwnTeam ? KQ_RelationType.alliance : KQ_RelationType.enemy;
}

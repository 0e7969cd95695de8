namespace Orvane.Game;

internal sealed partial class PlunderMode
{
    public override bool MeetsPlayers => true;

    public override bool TeamsMeet => true;

    /// <summary>The first team are the intruders, and the land's monsters are on the defenders' side.</summary>
    public override bool AreEnemies(byte btOwnTeam, byte btTeam) => btTeam == 0;
}

namespace Orvane.Game;

public partial struct StateHash
{
    /// <summary>
    /// Adds the player's guild and their position in it, so that views are redrawn when one of them changes.
    /// </summary>
    public void AddGuildMembership()
    {
        if (Account.a_vGuild is not { } vGuild)
            return;

        Add(Account.a_vGuildPersonalInfo.a_iGuildNo);
        Add(vGuild.a_strGuildName);
        Add(vGuild.a_iSymbolID);
        Add((long)vGuild.a_eLeague);
        Add((long)Account.a_vGuildPersonalInfo.a_ePosition);
    }
}

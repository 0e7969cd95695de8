namespace Orvane.Service;

/// <summary>Corrects what players' clients claim about themselves before other players see it.</summary>
internal static class Appearance
{
    /// <summary>
    /// Corrects what a client claims about its player in a record for the others, because a modified client could claim
    /// anything. The claims are the player's guild, the title as a mercenary, and the host: the other player whom a
    /// mercenary helps. Also notes when a mercenary's service begins or ends.
    /// </summary>
    public static void CorrectClaims(CC_RECORD record, RoomMember sender)
    {
        switch (record)
        {
            case CC_GUILD_LEAGUE guild:
                CorrectGuild(guild, sender);
                break;

            case CC_MERCENARY_TITLE title:
                title.m_strTitleKEY = RemoveUnearnedTitle(title.m_strTitleKEY, sender);
                break;

            case CC_ENTER unit:
                unit.m_strMercenaryTitle = RemoveUnearnedTitle(unit.m_strMercenaryTitle, sender);
                UpdateHost(unit, sender);
                break;

            // The mercenary stops serving their host. Records about other players' heroes have been refused before.
            case CC_MERCENARYSTATE { bComeBackPlayer: true } state:
                sender.Server.Hires.EndHire(state.lUnitID);
                break;
        }
    }

    private static void CorrectGuild(CC_GUILD_LEAGUE record, RoomMember sender)
    {
        var (name, symbol, league) = Guilds.BadgeOf(sender.Service.Db, sender.Account);
        record.m_strGuildName = name;
        record.m_iGuildSymbolID = symbol;
        record.m_iGuildLeague = league;
    }

    /// <summary>
    /// Begins or ends the service of a mercenary, as the client has reported it, and corrects the host in the record.
    /// </summary>
    private static void UpdateHost(CC_ENTER mercenary, RoomMember sender)
    {
        bool isInvitedByHost = Invitations.WasSent(sender.Service, mercenary.m_lHostID, mercenary.m_lUnitID);
        bool canServeHost = isInvitedByHost && !Hires.IsTown(sender.Room);
        mercenary.m_lHostID = sender.Server.Hires.UpdateHost(mercenary.m_lUnitID, mercenary.m_lHostID, canServeHost);
    }

    /// <summary>Returns the text key of a mercenary title, or an empty text if the sender has not earned it.</summary>
    private static string RemoveUnearnedTitle(string titleKey, RoomMember sender) =>
        MercenaryTitles.HasTitle(sender, titleKey) ? titleKey : "";
}

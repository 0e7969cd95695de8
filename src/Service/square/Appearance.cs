namespace Orvane.Service;

/// <summary>What a player tells the others of himself, held against what the service knows.</summary>
internal static class Appearance
{
    /// <summary>
    /// Nobody wears a guild that he is not in or a title that he does not hold, or serves a host who has not asked him.
    /// </summary>
    public static void Correct(CC_RECORD record, RoomMember sender)
    {
        switch (record)
        {
            case CC_GUILD_LEAGUE guild:
                (guild.m_strGuildName, guild.m_iGuildSymbolID, guild.m_iGuildLeague) = Guilds.BadgeOf(
                    sender.Service.Db,
                    sender.Account
                );
                break;
            case CC_MERCENARY_TITLE title:
                title.m_strTitleKEY = Held(title.m_strTitleKEY);
                break;
            case CC_ENTER bundle:
                bundle.m_strMercenaryTitle = Held(bundle.m_strMercenaryTitle);
                bool isInvited =
                    Invitations.WasSent(sender.Service, bundle.m_lHostID, bundle.m_lUnitID)
                    && !Hires.IsTown(sender.Room);
                bundle.m_lHostID = sender.Server.Hires.Confirm(bundle.m_lUnitID, bundle.m_lHostID, isInvited);
                break;
            case CC_MERCENARYSTATE { bComeBackPlayer: true } state:
                sender.Server.Hires.Dismiss(state.lUnitID);
                break;
        }

        string Held(string key) => MercenaryTitles.Holds(sender, key) ? key : "";
    }
}

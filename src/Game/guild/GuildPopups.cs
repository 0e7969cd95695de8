namespace Orvane.Game;

// What every screen asks of the guilds' popups. A class stays abstract until its popup and template are built.

/// <summary>The team that a guild sends into battle.</summary>
public abstract partial class KQ_GuildTeamInfoPopupCtrl : KQ_SimpleComp
{
    public abstract void Activate(List<KQ_GuildPlunderDailyRankData> vGuilds, int iTeamNo);
}

/// <summary>The guilds that can be plundered.</summary>
public abstract partial class KQ_GuildPlunderPopupCtrl : KQ_SimpleComp;

namespace Orvane.Service;

/// <summary>What a player tells the others of himself, held against what the service knows.</summary>
internal static class Appearance
{
    /// <summary>Class, experience and rating are the account's; only the kind of mercenary service is news.</summary>
    [Receives]
    public static void Introduce(Member sender, CS_CHARINFO_REQ request)
    {
        var type = (KQ_MercenaryType)request.btMercenaryType;
        sender.MercenaryType = type <= KQ_MercenaryType.All ? type : KQ_MercenaryType.None;
    }

    /// <summary>Nobody wears a guild that he is not in, or a title that does not exist.</summary>
    public static void Correct(CC_RECORD record, Member sender)
    {
        if (record is CC_GUILD_LEAGUE guild)
            (guild.m_strGuildName, guild.m_iGuildSymbolID, guild.m_iGuildLeague) = Guilds.BadgeOf(sender.Service.Db, sender.Account);
        else if (record is CC_MERCENARY_TITLE title && !IsTitle(title.m_strTitleKEY))
            title.m_strTitleKEY = "";
    }

    private static bool IsTitle(string key) =>
        KQ_GlobalChartMGR.a_inst.GetRows<KQ_MercenaryGradeData>(KQ_ChartType.MercenaryGrade).Any(row => row.a_strGradeName == key)
        || KQ_GlobalChartMGR.a_inst.GetRows<KQ_WeekMercenaryGradeData>(KQ_ChartType.WeekMercenaryGrade)
            .Any(row => row.a_strRankTitleKEY == key);
}

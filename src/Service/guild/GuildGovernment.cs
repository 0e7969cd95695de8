using static Orvane.Game.KQ_GuildBasicType;
using static Orvane.Game.KQ_GuildChartDataMgr;
using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Service;

/// <summary>
/// What members do to their guild. The actor is the calling device's account, and his rights are his stored position's.
/// </summary>
internal static class GuildGovernment
{
    private const int NoGuild = -1102,
        NoMember = -1104,
        NoRight = -110,
        OutOfReach = -103;

    [Answers(KQ_API.kq_guild_save_member)]
    public static Reply Act(WebCall call)
    {
        long own = Account.GetCallerForUpdate(call).Serial,
            other = call.Long("lAccNo");
        var guild = Guild.Find(call.Service, call.World, call.Int("iGuildNo")) ?? throw new Refusal(NoGuild);
        var position = guild.PositionOf(own) ?? throw new Refusal(NoRight);
        var ledger = call.LedgerOf(own);
        switch ((GuildMemberAction)call.Byte("btAction"), other == own)
        {
            case (GuildMemberAction.Appoint, false):
                Appoint(guild, own, other, (Position)call.Byte("btGrade"));
                break;
            case (GuildMemberAction.Remove, false):
                RequirePowerOver(guild, own, other, KQ_GuildAuthorityType.Ban);
                Remove(guild, own, other, KQ_GuildCSAction.KickOut);
                break;
            case (GuildMemberAction.Remove, true) when position != Position.owner || guild.Size == 1:
                Remove(guild, own, own, KQ_GuildCSAction.secede);
                break;
            case (GuildMemberAction.RaiseSkill, true) when position == Position.owner:
                RaiseSkill(guild, own, (KQ_GuildSkillKind)call.Int("iSkillID"));
                break;
            case (GuildMemberAction.ResetSkills, true) when position == Position.owner:
                ResetSkills(guild, ledger);
                break;
            case (GuildMemberAction.Succeed, true) when position != Position.owner:
                Succeed(guild, own);
                break;
            default:
                throw new Refusal(NoRight);
        }

        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(call.Db.QueryRows($"""SELECT points AS "Skill Point" FROM guild WHERE id = {guild.Id}"""));
    }

    [Answers(KQ_API.kq_guild_save_information)]
    public static Reply ChangeSettings(WebCall call)
    {
        const int noRight = -1,
            tooOften = -2,
            unlisted = -3;
        long own = Account.GetForUpdate(call).Serial;
        var guild = Guild.FindByMember(call.Service, own);
        Refusal.ThrowUnless(guild != null && guild.Allows(own, KQ_GuildAuthorityType.Setting), noRight);
        var wanted = new Recruiting(
            call.Int("iRecruitRegion"),
            (KQ_GuildRecruitType)call.Byte("btRecruitType"),
            call.Byte("btRecruitLevel")
        );
        string? description = Guilds.Lines(call.Text("strDescription"), Basic(GuildDescriptionMaxLen));
        Refusal.ThrowUnless(wanted.IsListed && description != null, unlisted);
        int today = call.Db.QueryScalar<int>(
            $"SELECT changes_that_day FROM guild WHERE id = {guild.Id} AND changed >= {call.Now.Date}"
        );
        Refusal.ThrowUnless(today < Basic(ChangeInfoPerDayNumberOfTimes), tooOften);
        call.Db.Execute(
            $"""
            UPDATE guild SET region = {wanted.Region}, recruit_type = {wanted.Type}, recruit_level = {wanted.Level},
                description = {description}, changed = {call.Now}, changes_that_day = {today + 1}
            WHERE id = {guild.Id}
            """
        );
        return new Reply();
    }

    private static Position RequirePowerOver(Guild guild, long own, long other, KQ_GuildAuthorityType right)
    {
        var position = guild.PositionOf(other) ?? throw new Refusal(NoMember);
        Refusal.ThrowUnless(guild.Allows(own, right) && position < guild.PositionOf(own), NoRight);
        return position;
    }

    private static void Appoint(Guild guild, long own, long other, Position wanted)
    {
        var position = RequirePowerOver(guild, own, other, KQ_GuildAuthorityType.Position);
        Refusal.ThrowUnless(
            wanted == Position.owner ? guild.Owner == own : wanted == Above(position) || wanted == Below(position),
            NoRight
        );
        guild.Appoint(other, wanted);
        GuildNotices.Hold(own, guild, KQ_GuildCSAction.position, other, (int)wanted, other);
    }

    private static void Remove(Guild guild, long own, long member, KQ_GuildCSAction how)
    {
        guild.Remove(member);
        GuildNotices.Hold(own, guild, how, member, guild.Id, member);
        ResidentGuilds.CourtSoon(guild);
    }

    private static void Succeed(Guild guild, long own)
    {
        long absent = guild.Owner;
        Refusal.ThrowUnless(
            Presence.SecondsSinceOnline(guild.Service, absent) >= KQ_GuildMember.SecondsToSuccession,
            NoRight
        );
        guild.Appoint(own, Position.owner);
        GuildNotices.Hold(own, guild, KQ_GuildCSAction.position, absent, (int)Position.owner, own);
    }

    private static void RaiseSkill(Guild guild, long own, KQ_GuildSkillKind kind)
    {
        var row = m_dicGuildSkillDATA.GetValueOrDefault(kind);
        Refusal.ThrowUnless(row?.a_eSkillType == KQ_GuildSkillType.Manual, NoRight);
        int level = guild.LevelOf(kind) + 1;
        Refusal.ThrowUnless(level <= row!.a_iMaxlevel && guild.Points >= row.a_iNeedSkillPoint, OutOfReach);
        guild.Service.Db.Execute(
            $"INSERT OR REPLACE INTO guild_skill (guild, kind, level) VALUES ({guild.Id}, {kind}, {level})"
        );
        guild.Service.Db.Execute($"UPDATE guild SET points = points - {row.a_iNeedSkillPoint} WHERE id = {guild.Id}");
        GuildNotices.Hold(own, guild, KQ_GuildCSAction.skillup, (long)kind, level);
    }

    private static void ResetSkills(Guild guild, Ledger ledger)
    {
        int spent = m_dicGuildSkillDATA
            .Where(skill => skill.Value.a_eSkillType == KQ_GuildSkillType.Manual)
            .Sum(skill => guild.LevelOf(skill.Key) * skill.Value.a_iNeedSkillPoint);
        Refusal.ThrowUnless(spent > 0, OutOfReach);
        ledger.Charge(KQ_ResourceType.odin, Basic(GuildSkillResetPrice), OutOfReach);
        guild.Service.Db.Execute($"DELETE FROM guild_skill WHERE guild = {guild.Id}");
        guild.Service.Db.Execute($"UPDATE guild SET points = points + {spent} WHERE id = {guild.Id}");
        GuildNotices.Hold(ledger.Account, guild, KQ_GuildCSAction.skillreset, 0, 0);
    }
}

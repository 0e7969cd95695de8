using static Orvane.Game.KQ_GuildBasicType;
using static Orvane.Game.KQ_GuildChartDataMgr;
using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Service;

/// <summary>
/// Web calls with which members manage their guild: positions, expulsion, leaving, skills and settings. What a member
/// may do depends on the position that the service has stored.
/// </summary>
internal static class GuildGovernment
{
    /// <summary>
    /// Handles all that guild members do to each other, to themselves, and to the skills of the guild.
    /// </summary>
    [Answers(KQ_API.kq_guild_save_member)]
    public static Reply ManageMember(WebCall call)
    {
        long caller = Account.GetCallerForUpdate(call).Serial;
        long member = call.Long("lAccNo");
        var guild = Guild.Find(call.Service, call.World, call.Int("iGuildNo"))
            ?? throw new Refusal(GuildErrorCode.NoSuchGuild);
        var position = guild.PositionOf(caller) ?? throw new Refusal(GuildErrorCode.NotAllowed);
        var ledger = call.LedgerOf(caller);
        var action = (GuildMemberAction)call.Byte("btAction");

        // If an action is about the whole guild, the client names the caller as the member.
        if (member != caller)
            ChangeOtherMember(call, guild, caller, member, action);
        else
            ChangeGuildOrSelf(call, guild, ledger, position, action);

        return new Reply()
            .AddTable(ledger.ChangedResources)
            .AddTable(call.Db.QueryRows($"""SELECT points AS "Skill Point" FROM guild WHERE id = {guild.Id}"""));
    }

    /// <summary>
    /// Changes the description of the guild and which new members it looks for. Guilds can do this only a few times a
    /// day.
    /// </summary>
    [Answers(KQ_API.kq_guild_save_information)]
    public static Reply ChangeSettings(WebCall call)
    {
        long account = Account.GetForUpdate(call).Serial;
        var guild = Guild.FindByMember(call.Service, account);
        Refusal.ThrowUnless(
            guild != null && guild.Allows(account, KQ_GuildAuthorityType.Setting),
            GuildErrorCode.MayNotChangeSettings
        );
        var recruiting = new Recruiting(
            call.Int("iRecruitRegion"),
            (KQ_GuildRecruitType)call.Byte("btRecruitType"),
            call.Byte("btRecruitLevel")
        );

        // "Basic" reads a number from the table with the basic rules of guilds.
        string? description = Guilds.CleanText(call.Text("strDescription"), Basic(GuildDescriptionMaxLen));
        Refusal.ThrowUnless(recruiting.IsValid && description != null, GuildErrorCode.InvalidSettings);

        // The number belongs to the day of the last change. If that was not today, the query returns 0.
        int changesToday = call.Db.QueryScalar<int>(
            $"SELECT changes_that_day FROM guild WHERE id = {guild.Id} AND changed >= {call.Now.Date}"
        );
        Refusal.ThrowUnless(changesToday < Basic(ChangeInfoPerDayNumberOfTimes), GuildErrorCode.TooManyChanges);
        call.Db.Execute(
            $"""
            UPDATE guild SET region = {recruiting.Region}, recruit_type = {recruiting.Type},
                recruit_level = {recruiting.Level}, description = {description}, changed = {call.Now},
                changes_that_day = {changesToday + 1}
            WHERE id = {guild.Id}
            """
        );
        return new Reply();
    }

    /// <summary>Changes the position of another member, or expels them from the guild.</summary>
    private static void ChangeOtherMember(WebCall call, Guild guild, long caller, long member, GuildMemberAction action)
    {
        switch (action)
        {
            case GuildMemberAction.Appoint:
                ChangePosition(guild, caller, member, (Position)call.Byte("btGrade"));
                break;
            case GuildMemberAction.Remove:
                RefuseUnlessSuperior(guild, caller, member, KQ_GuildAuthorityType.Ban);
                RemoveMember(guild, caller, member, KQ_GuildCSAction.KickOut);
                SendFarewell(guild, member);
                break;
            default:
                throw new Refusal(GuildErrorCode.NotAllowed);
        }
    }

    /// <summary>
    /// Lets a member leave the guild or take it over, and lets the owner change its skills. The owner can leave only as
    /// the last member.
    /// </summary>
    private static void ChangeGuildOrSelf(
        WebCall call,
        Guild guild,
        Ledger ledger,
        Position position,
        GuildMemberAction action
    )
    {
        long caller = ledger.Account;
        bool isOwner = position == Position.owner;
        switch (action)
        {
            case GuildMemberAction.Remove when !isOwner || guild.Size == 1:
                RemoveMember(guild, caller, caller, KQ_GuildCSAction.secede);
                break;
            case GuildMemberAction.RaiseSkill when isOwner:
                RaiseSkill(guild, caller, (KQ_GuildSkillKind)call.Int("iSkillID"));
                break;
            case GuildMemberAction.ResetSkills when isOwner:
                ResetSkills(guild, ledger);
                break;
            case GuildMemberAction.Succeed when !isOwner:
                ReplaceAbsentOwner(guild, caller);
                break;
            default:
                throw new Refusal(GuildErrorCode.NotAllowed);
        }
    }

    /// <summary>Refuses unless the caller has a certain right and a higher position than another member.</summary>
    private static void RefuseUnlessSuperior(Guild guild, long caller, long member, KQ_GuildAuthorityType right)
    {
        var position = guild.PositionOf(member) ?? throw new Refusal(GuildErrorCode.NoLongerExists);
        bool isSuperior = position < guild.PositionOf(caller);
        Refusal.ThrowUnless(guild.Allows(caller, right) && isSuperior, GuildErrorCode.NotAllowed);
    }

    /// <summary>
    /// Promotes or demotes a member by one position. The owner can also hand the guild over to any member. Then
    /// guild.Appoint makes the former owner a normal member.
    /// </summary>
    private static void ChangePosition(Guild guild, long caller, long member, Position newPosition)
    {
        RefuseUnlessSuperior(guild, caller, member, KQ_GuildAuthorityType.Position);
        var position = guild.PositionOf(member)!.Value;
        bool isAllowed =
            newPosition == Position.owner
                ? guild.Owner == caller
                : newPosition == PositionAbove(position) || newPosition == PositionBelow(position);
        Refusal.ThrowUnless(isAllowed, GuildErrorCode.NotAllowed);

        guild.Appoint(member, newPosition);
        GuildNotices.SendAfterReply(
            caller,
            guild,
            KQ_GuildCSAction.position,
            target: member,
            value: (int)newPosition,
            namedAccount: member
        );
    }

    private static void RemoveMember(Guild guild, long caller, long member, KQ_GuildCSAction reason)
    {
        guild.RemoveMember(member);
        GuildNotices.SendAfterReply(caller, guild, reason, target: member, value: guild.Id, namedAccount: member);
        ResidentGuilds.ScheduleNewMember(guild);
    }

    /// <summary>Writes to an expelled member, because the guild's chat only tells those who are online.</summary>
    private static void SendFarewell(Guild guild, long member)
    {
        var letter = new Mail("text_key_mail_guild_farewell", KQ_ResourceType.hp_potion, 1) { Title = guild.Name };
        new Ledger(guild.Service, member, "guild farewell").SendMailAndNotify(letter);
    }

    /// <summary>
    /// Makes the calling member the owner of the guild, if the present owner has not played for a long time. Then
    /// guild.Appoint makes the former owner a normal member.
    /// </summary>
    private static void ReplaceAbsentOwner(Guild guild, long caller)
    {
        long formerOwner = guild.Owner;
        long secondsAway = Presence.SecondsSinceOnline(guild.Service, formerOwner);
        Refusal.ThrowUnless(secondsAway >= KQ_GuildMember.SecondsToSuccession, GuildErrorCode.NotAllowed);

        guild.Appoint(caller, Position.owner);

        // When a member takes over the guild, clients expect the former owner as the target, and the name of the new
        // one.
        GuildNotices.SendAfterReply(
            caller,
            guild,
            KQ_GuildCSAction.position,
            target: formerOwner,
            value: (int)Position.owner,
            namedAccount: caller
        );
    }

    /// <summary>
    /// Raises a skill of the guild by one level, for points of the guild. Skills that are not manual rise with the
    /// guild's grade.
    /// </summary>
    private static void RaiseSkill(Guild guild, long caller, KQ_GuildSkillKind kind)
    {
        var row = m_dicGuildSkillDATA.GetValueOrDefault(kind);
        bool isForSale = row?.a_eSkillType == KQ_GuildSkillType.Manual;
        Refusal.ThrowUnless(isForSale, GuildErrorCode.NotAllowed);
        int newLevel = guild.SkillLevelOf(kind) + 1;
        int price = row!.a_iNeedSkillPoint;
        Refusal.ThrowUnless(newLevel <= row.a_iMaxlevel && guild.Points >= price, GuildErrorCode.SkillNotAvailable);

        var db = guild.Service.Db;
        db.Execute($"INSERT OR REPLACE INTO guild_skill (guild, kind, level) VALUES ({guild.Id}, {kind}, {newLevel})");
        db.Execute($"UPDATE guild SET points = points - {price} WHERE id = {guild.Id}");
        GuildNotices.SendAfterReply(caller, guild, KQ_GuildCSAction.skillup, target: (long)kind, value: newLevel);
    }

    /// <summary>Resets all skills for odin, and gives the guild back the points that it has spent on them.</summary>
    private static void ResetSkills(Guild guild, Ledger ledger)
    {
        int spentPoints = m_dicGuildSkillDATA
            .Where(skill => skill.Value.a_eSkillType == KQ_GuildSkillType.Manual)
            .Sum(skill => guild.SkillLevelOf(skill.Key) * skill.Value.a_iNeedSkillPoint);
        Refusal.ThrowUnless(spentPoints > 0, GuildErrorCode.SkillNotAvailable);
        ledger.Charge(KQ_ResourceType.odin, Basic(GuildSkillResetPrice), GuildErrorCode.SkillNotAvailable);

        guild.Service.Db.Execute($"DELETE FROM guild_skill WHERE guild = {guild.Id}");
        guild.Service.Db.Execute($"UPDATE guild SET points = points + {spentPoints} WHERE id = {guild.Id}");
        GuildNotices.SendAfterReply(ledger.Account, guild, KQ_GuildCSAction.skillreset, target: 0, value: 0);
    }
}

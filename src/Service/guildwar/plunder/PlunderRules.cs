using static Orvane.Game.KQ_GuildChartDataMgr;
using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Service;

/// <summary>The one room of a side, in which its core stands. Every point is counted here, from the hits that the room confirms.</summary>
[RulesFor(KQ_StageType.plunder)]
internal sealed class PlunderRules : RoomRules
{
    private const byte Defenders = (byte)KQ_TeamType.Blue;
    private const byte Attackers = (byte)KQ_TeamType.Red;
    private const byte Character = (byte)KQ_UnitType.Char;
    private const int CoreGroup = 1;
    private const int GuardGroup = 2;
    private const int RaiderGroup = 3;

    // Nobody who has come to defend should stand about for long.
    private static readonly TimeSpan FirstRaid = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan BetweenRaids = TimeSpan.FromSeconds(45);

    // Each counts once between two falls of the core.
    private readonly HashSet<(long Doer, long Target, KQ_GuildTerritoryBasicType Deed)> deeds = [];

    // Those who have come in since the core last fell; only they are worth points, as on the defenders' own count.
    private readonly HashSet<long> intruders = [];

    private CS_TERRITORYEND_ACK? unansweredFall;

    public override int Places => 2 * KQ_Constant.m_iPlunderMaximum;

    public override bool HasSides => true;

    public override int Fury => 2;

    public int Side => Room.Key.Id <= Leagues.MasterTeam ? KQ_Guild.GetTeamNumber(Room.Key.Id - 1) : Room.Key.Id - Leagues.MasterTeam;

    public int CoreSeconds => Cores.Seconds(Service, Room.Key.World, Side);

    protected override int[] Due => Boss == null && CoreStands ? [CoreGroup, GuardGroup] : [];

    private bool CoreStands => PlunderDays.Running(Service) != null && CoreSeconds >= 0;

    /// <summary>The bronze teams have the first ids, and the master guilds follow by their numbers.</summary>
    public static int RoomOf(int side) =>
        Leagues.LeagueOfSide(side) == KQ_GuildLeague.Bronze ? KQ_Guild.GetTeam(side) + 1 : Leagues.MasterTeam + side;

    /// <summary>None while it is not open.</summary>
    public static PlunderRules? Of(LocalService service, int world, int side) => service.Rooms.Of<PlunderRules>()
        .Find(rules => rules.Room.Key.World == world && rules.Side == side && rules.Room.Key.Map == PlunderDays.StageOfToday(service));

    /// <summary>Of the core that the player is fighting over; 0 when he is elsewhere.</summary>
    public static int SecondsFor(Member session) =>
        session.Server.Of<PlunderRules>().Find(rules => rules.Room.Find(session.Account) != null)?.CoreSeconds ?? 0;

    /// <summary>Every client asks when it sees the core die; the first is answered, for all.</summary>
    [Receives]
    public static void EndPeriod(Member sender, CS_TERRITORYEND_REQ request)
    {
        var rules = sender.Rules<PlunderRules>();
        if (rules.unansweredFall is { } fall)
            rules.Room.Send(fall);
        rules.unansweredFall = null;
    }

    [Receives]
    public static void TellScore(Member sender, CS_PLUNDERPOINT_REQ request)
    {
        var service = sender.Rules<PlunderRules>().Service;
        var own = Leagues.StandingOf(PlunderTerms.Of(service, sender.Account) is { } terms
            ? Guild.Find(service, terms.Guild)
            : Guild.Of(service, sender.Account));
        sender.Connection.Send(
            new CS_PLUNDERPOINT_ACK { lAccountNo = sender.Account, iGuildPoint = own?.Points ?? 0, iGuildRank = own?.ShownRank ?? 0 });
    }

    public override GroupKey Choose(Arrival arrival) =>
        PlunderTerms.Of(Service, arrival.Account) is { } terms ? Room.Key with { Id = RoomOf(terms.Side) } : Room.Key;

    public override bool HasPlaceFor(Arrival arrival) => TermsOf(arrival.Account) is { } terms
        && Room.HasPlaceInTeam(terms.Team, KQ_Constant.m_iPlunderMaximum, arrival.Account)
        && !PlunderFighters.HasFallen(Service.Db, arrival.Account);

    public override LoginResult Admit(Arrival arrival) => HasPlaceFor(arrival) ? LoginResult.Accepted : LoginResult.NotStarted;

    public override byte TeamOf(Arrival arrival) => TermsOf(arrival.Account)!.Team;

    public override bool MayFollow(Member follower, Member leader) => false;

    public override void Opened() => Room.After(FirstRaid, Raid);

    public override void Joined(Member member)
    {
        var terms = TermsOf(member.Account)!;
        member.Fighter.Team = terms.Team;
        PlunderCalls.Withdraw(Service.Db, member.Account, Side);
        member.Connection.Send(WarState.Notice(Service, CoreSeconds));
        if (!terms.Attacks)
            return;

        intruders.Add(member.Account);
        if (!member.Arrival.Returns && Guild.Of(Service, member.Account) is { } own)
            Alarm(own);
    }

    /// <summary>One who comes again on a new key is a new intruder, and may strike the core anew.</summary>
    public override void Left(Member member)
    {
        if (!Room.Fight.Heroes.ContainsKey(member.Account))
            deeds.RemoveWhere(deed => deed.Doer == member.Account || deed.Target == member.Account);
    }

    /// <summary>The shares in the core are the room's own word.</summary>
    public override bool Relays(Member sender, CC_RECORD record) => record is not CC_SUBJUGATE_INFO;

    public override bool Allows(Member sender, CS_DEFEND_REQ request)
    {
        if (request.m_btAction != KQ_DefendAction.Damage)
            return request.m_btAction != KQ_DefendAction.Revival || sender.Team == Defenders;
        if (request.m_btAttackTYPE != Character)
            return true;

        var target = (request.m_btTargetTYPE == Character ? Room.Fight.Heroes : Room.Fight.Monsters).GetValueOrDefault(request.m_lTargetID);
        byte? team = Room.Fight.Heroes.GetValueOrDefault(request.m_lAttackHost)?.Team;
        return target == null || (target.Owner != 0
            ? team != target.Team
            : !IsBoss(target) || (team == Attackers && request.m_lAttackHost == sender.Account));
    }

    public override void Struck(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit)
    {
        if (attacker == null || hit.m_iDamage <= 0)
            return;
        if (IsBoss(target))
            Credit(attacker, target, DefenderHitBattlePoint);
        else if (target.Owner != 0 && intruders.Contains(target.Id))
        {
            Credit(attacker, target, IntruderHitBattlePoint);
            if (target.IsDead)
                Credit(attacker, target, IntruderKillBattlePoint);
        }
    }

    public override void Fell(Fighter victim, Fighter? killer)
    {
        if (victim is { Owner: not 0, Team: Attackers } && TermsOf(victim.Owner) != null)
            PlunderFighters.Fall(Service.Db, victim.Owner);
        if (!IsBoss(victim) || !CoreStands)
            return;

        deeds.Clear();
        intruders.Clear();
        unansweredFall = new() { nGroupID = Room.Key.Id, nTerriGuildID = Side, lAttacker = killer?.Id ?? 0, lDefender = victim.Id };
        Cores.Fall(Service, Room.Key.World, Side, Room.Party.Where(one => one is { Team: Attackers, IsDead: false })
            .Select(one => TermsOf(one.Id)).OfType<PlunderTerms>().Select(terms => terms.Guild));
        Cores.Watch(Service);
    }

    /// <summary>It has fallen or come back.</summary>
    public void CoreChanged()
    {
        if (PlunderDays.Running(Service) == null)
            return;

        Room.Members.ForEach(member => member.Connection.SendSoon(WarState.Notice(Service, CoreSeconds).ToPacket()));
        BringDue();
    }

    /// <summary>Whoever is away may still come to defend, as long as one of the attacker's guild is there.</summary>
    private void Alarm(Guild attacker)
    {
        var alarm = new CS_GUILD_ACK { btAction = (byte)KQ_GuildCSAction.Attack, lTarget = attacker.Id, strName = attacker.Name };
        foreach (int guild in Service.Db.Column<int>($"SELECT id FROM guild WHERE (world, side) = ({Room.Key.World}, {Side})"))
            GuildNotices.TellAll(Service, guild, _ => alarm, IsUnderAttack);

        bool IsUnderAttack() => Room.Server.Find(Room.Key) == Room && Room.Party.Exists(
            one => one is { Team: Attackers, IsDead: false } && TermsOf(one.Id)?.Guild == attacker.Id);
    }

    private PlunderTerms? TermsOf(long account) =>
        PlunderTerms.Of(Service, account) is { } terms && terms.Side == Side && Room.Key.Map == PlunderDays.StageOfToday(Service)
            ? terms
            : null;

    private void Credit(Fighter doer, Fighter target, KQ_GuildTerritoryBasicType deed)
    {
        if (deeds.Add((doer.Id, target.Id, deed)) && (target.Owner != 0 || CoreStands) && TermsOf(doer.Id) is { } terms)
            PlunderFighters.Earn(Service, doer.Id, terms, WarValue(deed));
    }

    private void Raid()
    {
        if (CoreStands && Room.SizeOfTeam(Attackers) == 0)
            Bring(RaiderGroup);
        Room.After(BetweenRaids, Raid);
    }
}

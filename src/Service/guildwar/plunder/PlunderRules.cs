using static Orvane.Game.KQ_GuildChartDataMgr;
using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Service;

/// <summary>
/// The room of one side in a plunder, where players attack and defend the side's core. All battle points are counted
/// here, from hits that the room has confirmed.
/// </summary>
[RulesFor(KQ_StageType.plunder)]
internal sealed class PlunderRules : RoomRules
{
    public const byte Defenders = (byte)KQ_TeamType.Blue;
    public const byte Attackers = (byte)KQ_TeamType.Red;

    private const byte Character = (byte)KQ_UnitType.Char;

    // Spawn groups of the level.
    private const int CoreGroup = 1;
    private const int GuardGroup = 2;
    private const int RaiderGroup = 3;

    // While no player attacks, the defenders fight waves of monsters.
    private static readonly TimeSpan FirstRaidDelay = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan RaidInterval = TimeSpan.FromSeconds(45);

    // What players have done since the core was last destroyed. Each player gets points for the same deed against the
    // same target only once.
    private readonly HashSet<(long Player, long Target, KQ_GuildTerritoryBasicType Deed)> deedsOfThisFight = [];

    // The attackers who have entered since the core was last destroyed. Defenders get points only for these, as the
    // client shows it too.
    private readonly HashSet<long> intruders = [];

    // Tells the clients that the core was destroyed. It is sent when the first of them asks.
    private CS_TERRITORYEND_ACK? pendingEndNotice;

    public override int MaxPlayers => 2 * KQ_Constant.m_iPlunderMaximum;

    public override bool HasTeams => true;

    public override int MaxFuryMultiplier => 2;

    /// <summary>The side whose core is in this room. See <see cref="RoomIdOf"/>.</summary>
    public int Side =>
        Room.Key.Id <= Leagues.MasterTeam ? KQ_Guild.GetTeamNumber(Room.Key.Id - 1) : Room.Key.Id - Leagues.MasterTeam;

    protected override int[] DueSpawnGroups => LivingBoss == null && IsCoreStanding ? [CoreGroup, GuardGroup] : [];

    private int CoreSeconds => Cores.SecondsStanding(Service, Room.Key.World, Side);

    private bool IsCoreStanding => PlunderDays.Running(Service) != null && CoreSeconds >= 0;

    /// <summary>
    /// Returns the id of a side's room. Bronze teams have the ids from 1 to <see cref="Leagues.MasterTeam"/>, master
    /// guilds those above it.
    /// </summary>
    public static int RoomIdOf(int side) =>
        Leagues.LeagueOfSide(side) == KQ_GuildLeague.Bronze ? KQ_Guild.GetTeam(side) + 1 : Leagues.MasterTeam + side;

    /// <summary>Returns the rules of a side's room in today's stage, or null while the room is not open.</summary>
    public static PlunderRules? Of(LocalService service, int world, int side)
    {
        int stage = PlunderDays.StageOfToday(service);
        return service
            .RoomServer.GetRooms<PlunderRules>()
            .Find(rules => rules.Room.Key.World == world && rules.Room.Key.Map == stage && rules.Side == side);
    }

    public static byte TeamFor(bool isAttacker) => isAttacker ? Attackers : Defenders;

    /// <summary>
    /// Returns <see cref="Cores.SecondsStanding"/> for the core in the player's plunder room, or 0 if the player is in
    /// no such room.
    /// </summary>
    public static int CoreSecondsFor(RoomMember session)
    {
        var rules = session
            .Server.GetRooms<PlunderRules>()
            .Find(candidate => candidate.Room.FindMember(session.Account) != null);
        return rules?.CoreSeconds ?? 0;
    }

    /// <summary>
    /// Tells the room that the core was destroyed. Every client requests this when it sees the core die, but only the
    /// first request is answered, and the answer goes to all.
    /// </summary>
    [Receives]
    public static void SendEndNotice(RoomMember sender, CS_TERRITORYEND_REQ request)
    {
        var rules = sender.GetRules<PlunderRules>();
        if (rules.pendingEndNotice == null)
            return;

        rules.Room.Send(rules.pendingEndNotice);
        rules.pendingEndNotice = null;
    }

    /// <summary>
    /// Sends the points and the rank of the guild that the player fights for. That can be a former guild, if the player
    /// has changed guilds since the start of the run.
    /// </summary>
    [Receives]
    public static void SendGuildScore(RoomMember sender, CS_PLUNDERPOINT_REQ request)
    {
        // GetRules refuses players who are not in the room of a plunder.
        var service = sender.GetRules<PlunderRules>().Service;

        // The terms, which were stored at the start of the run, name the guild. They end with the plunder. Players who
        // are still in the room then get the score of their present guild.
        var terms = PlunderTerms.Of(service, sender.Account);
        var guild = terms != null ? Guild.Find(service, terms.GuildId) : Guild.FindByMember(service, sender.Account);
        var standing = Leagues.StandingOf(guild);
        sender.Connection.Send(
            new CS_PLUNDERPOINT_ACK
            {
                lAccountNo = sender.Account,
                iGuildPoint = standing?.Points ?? 0,
                iGuildRank = standing?.ShownRank ?? 0,
            }
        );
    }

    /// <summary>Leads players to the room that they have paid for, whichever one they ask for.</summary>
    public override RoomKey ChooseRoom(RoomJoinRequest joinRequest)
    {
        var terms = PlunderTerms.Of(Service, joinRequest.Account);
        return terms == null ? Room.Key : Room.Key with { Id = RoomIdOf(terms.Side) };
    }

    public override bool HasPlaceFor(RoomJoinRequest joinRequest)
    {
        var terms = TermsOf(joinRequest.Account);
        return terms != null
            && Room.HasPlaceInTeam(terms.Team, KQ_Constant.m_iPlunderMaximum, joinRequest.Account)
            && !PlunderFighters.HasFallen(Service.Db, joinRequest.Account);
    }

    public override LoginResult CheckEntry(RoomJoinRequest joinRequest) =>
        HasPlaceFor(joinRequest) ? LoginResult.Accepted : LoginResult.NotStarted;

    public override byte ChooseTeam(RoomJoinRequest joinRequest) => TermsOf(joinRequest.Account)!.Team;

    public override bool CanFollow(RoomMember follower, RoomMember leader) => false;

    public override void OnOpened() => Room.After(FirstRaidDelay, SendRaiders);

    /// <summary>
    /// Puts a player into the team of their run, and tells them whether the core is standing. Attackers become
    /// intruders, for whom defenders get points, and the defending guilds are told of them.
    /// </summary>
    public override void OnJoined(RoomMember member)
    {
        // Only players with a run for this room can enter, so there are terms.
        var terms = TermsOf(member.Account)!;
        member.Fighter.Team = terms.Team;
        PlunderCalls.RemoveUsedGrant(Service.Db, member.Account, Side);
        member.Connection.Send(WarState.CreateNotice(Service, CoreSeconds));
        if (!terms.IsAttacker)
            return;

        intruders.Add(member.Account);
        var guild = Guild.FindByMember(Service, member.Account);
        if (guild != null && !member.JoinRequest.IsReconnect)
            AlarmDefenders(guild);
    }

    /// <summary>
    /// Forgets the deeds of players who do not come back. If they enter again with a new key, they can earn points for
    /// the same deeds again.
    /// </summary>
    public override void OnLeft(RoomMember member)
    {
        bool mayReturn = Room.Fight.Heroes.ContainsKey(member.Account);
        if (!mayReturn)
            deedsOfThisFight.RemoveWhere(deed => deed.Player == member.Account || deed.Target == member.Account);
    }

    /// <summary>Drops the clients' own counts of the damage to the core. The room sends its count instead.</summary>
    public override bool TryPrepareRelay(RoomMember sender, CC_RECORD record) => record is not CC_SUBJUGATE_INFO;

    /// <summary>
    /// Returns false for what the rules of a plunder, a battle between guilds, forbid. Only defenders can revive, and
    /// heroes can only hit what <see cref="IsHitAllowed"/> allows.
    /// </summary>
    public override bool IsActionAllowed(RoomMember sender, CS_DEFEND_REQ request)
    {
        if (request.m_btAction == KQ_DefendAction.Revival)
            return sender.Team == Defenders;

        // The other rules only concern the hits of heroes. Monsters can hit everybody, and also the core.
        bool isHitByHero = request.m_btAction == KQ_DefendAction.Damage && request.m_btAttackTYPE == Character;
        return !isHitByHero || IsHitAllowed(sender, request);
    }

    /// <summary>
    /// Returns false for hits on heroes of the attacker's own team. The core, which is the boss of this room, can only
    /// be hit by attackers, and only their own client can report it.
    /// </summary>
    private bool IsHitAllowed(RoomMember sender, CS_DEFEND_REQ hit)
    {
        var targets = hit.m_btTargetTYPE == Character ? Room.Fight.Heroes : Room.Fight.Monsters;
        var target = targets.GetValueOrDefault(hit.m_lTargetID);
        var attacker = Room.Fight.Heroes.GetValueOrDefault(hit.m_lAttackHost);

        // A hit on a target that the room does not know changes nothing here. The room only passes it on.
        if (target == null)
            return true;

        // The team of an attacker who has left the room is unknown, so the hit is allowed.
        if (IsHero(target))
            return attacker == null || attacker.Team != target.Team;
        if (IsCore(target))
            return attacker != null && attacker.Team == Attackers && attacker.Id == sender.Account;
        return true;
    }

    /// <summary>
    /// Gives a player battle points for hits on the core, and on intruders: the attackers who have entered since the
    /// core was last destroyed.
    /// </summary>
    public override void OnHit(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit)
    {
        if (attacker == null || hit.m_iDamage <= 0)
            return;

        if (IsCore(target))
        {
            // Despite its name, this value is for hits on the core.
            EarnPoints(attacker, target, DefenderHitBattlePoint);
        }
        else if (IsHero(target) && intruders.Contains(target.Id))
        {
            EarnPoints(attacker, target, IntruderHitBattlePoint);
            if (target.IsDead)
                EarnPoints(attacker, target, IntruderKillBattlePoint);
        }
    }

    public override void OnKilled(Fighter victim, Fighter? killer)
    {
        bool isAttacker = IsHero(victim) && victim.Team == Attackers;
        if (isAttacker && TermsOf(victim.Owner) != null)
            PlunderFighters.SetFallen(Service.Db, victim.Owner);

        if (IsCore(victim) && IsCoreStanding)
            DestroyCore(victim, killer);
    }

    /// <summary>Called when the core has been destroyed or has returned.</summary>
    public void OnCoreChanged()
    {
        if (PlunderDays.Running(Service) == null)
            return;

        foreach (var member in Room.Members)
            member.Connection.SendBatched(WarState.CreateNotice(Service, CoreSeconds).ToPacket());
        RequestDueSpawns();
    }

    private static bool IsHero(Fighter fighter) => !fighter.IsMonster;

    /// <summary>The core is the boss of the room's level.</summary>
    private bool IsCore(Fighter fighter) => IsBoss(fighter);

    /// <summary>
    /// Destroys the core of this room's side. The guilds of all attackers who are still alive win points for it.
    /// </summary>
    private void DestroyCore(Fighter core, Fighter? killer)
    {
        // Each core is a new fight, in which every deed earns points again.
        deedsOfThisFight.Clear();
        intruders.Clear();

        // Clients ask for this notice as soon as they see the core die.
        pendingEndNotice = new()
        {
            nGroupID = Room.Key.Id,
            nTerriGuildID = Side,
            lAttacker = killer?.Id ?? 0,
            lDefender = core.Id,
        };

        var attackerGuilds = Room
            .Party.Where(fighter => fighter.Team == Attackers && !fighter.IsDead)
            .Select(fighter => TermsOf(fighter.Id))
            .OfType<PlunderTerms>()
            .Select(terms => terms.GuildId);
        Cores.Destroy(Service, Room.Key.World, Side, attackerGuilds);

        // The timer for the next update may have to run earlier now, because this core returns.
        Cores.KeepUpdating(Service);
    }

    /// <summary>
    /// Tells the members of the defending guilds which guild attacks their core. Members who come online later are told
    /// too, as long as a player of that guild is still fighting here.
    /// </summary>
    private void AlarmDefenders(Guild attackingGuild)
    {
        var alarm = new CS_GUILD_ACK
        {
            btAction = (byte)KQ_GuildCSAction.Attack,
            lTarget = attackingGuild.Id,
            strName = attackingGuild.Name,
        };
        var defendingGuilds = Service.Db.QueryColumn<int>(
            $"SELECT id FROM guild WHERE (world, side) = ({Room.Key.World}, {Side})"
        );
        foreach (int guild in defendingGuilds)
            GuildNotices.SendToMembers(Service, guild, _ => alarm, isRelevant: IsStillAttacked);

        bool IsStillAttacked()
        {
            bool isRoomOpen = Room.Server.FindRoom(Room.Key) == Room;
            return isRoomOpen
                && Room.Party.Exists(fighter =>
                    fighter.Team == Attackers && !fighter.IsDead && TermsOf(fighter.Id)?.GuildId == attackingGuild.Id
                );
        }
    }

    /// <summary>Returns the terms of a player's run, or null if it is not for this room.</summary>
    private PlunderTerms? TermsOf(long account)
    {
        var terms = PlunderTerms.Of(Service, account);
        return terms != null && terms.Side == Side && Room.Key.Map == PlunderDays.StageOfToday(Service) ? terms : null;
    }

    /// <summary>
    /// Gives a player the battle points for a deed, if it is the first one of its kind against this target.
    /// </summary>
    private void EarnPoints(Fighter player, Fighter target, KQ_GuildTerritoryBasicType deed)
    {
        bool isFirstTime = deedsOfThisFight.Add((player.Id, target.Id, deed));
        bool countsNow = IsHero(target) || IsCoreStanding;
        if (!isFirstTime || !countsNow)
            return;

        var terms = TermsOf(player.Id);
        if (terms != null)
            PlunderFighters.AddBattlePoints(Service, player.Id, terms, WarValue(deed));
    }

    /// <summary>Spawns monsters that attack the core if no player does, and does so again after a while.</summary>
    private void SendRaiders()
    {
        if (IsCoreStanding && Room.SizeOfTeam(Attackers) == 0)
            RequestSpawns(RaiderGroup);
        Room.After(RaidInterval, SendRaiders);
    }
}

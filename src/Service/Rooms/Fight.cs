using System.Numerics;

namespace Orvane.Service;

/// <summary>A monster, hero or bot as the room counts it. A monster that is spawned again is a new one.</summary>
internal sealed class Fighter(long id)
{
    /// <summary>A hero's is the account, a monster's its registry id.</summary>
    public long Id => id;

    /// <summary>The account that plays it; 0 for a monster.</summary>
    public long Owner { get; init; }

    public byte Team { get; set; }

    /// <summary>His player's session; none while that one is away, and none for a monster or a bot.</summary>
    public RoomMember? Player { get; set; }

    public TimeSpan LeftAt { get; set; }

    public int SpawnId { get; init; }

    public bool IsTugOfWar { get; init; }

    public int Health { get; private set; }

    /// <summary>0 until its driver has told it.</summary>
    public int MaxHealth { get; private set; }

    public bool IsDead => MaxHealth > 0 && (Health <= 0 || (IsTugOfWar && Health >= MaxHealth));

    public bool IsBot => Owner != 0 && Owner != id;

    /// <summary>Names the potions that were drunk last; empty before the first.</summary>
    public int? LastUse { get; set; }

    /// <summary>Where it was when it was last heard of; none before that.</summary>
    public Vector3? Place { get; private set; }

    public TimeSpan PlacedAt { get; private set; }

    /// <summary>
    /// The players whose games have played a monster. What it strikes while it changes hands counts too.
    /// </summary>
    public HashSet<long> Drivers { get; } = [];

    /// <summary>As it was last measured.</summary>
    public long GreatestBlow { get; set; }

    public TimeSpan NextLook { get; set; }

    /// <summary>Who has struck it last; nobody, if it has died without a blow.</summary>
    public (byte Kind, long Id, byte Team) LastBlow { get; set; }

    /// <summary>What each hero or bot has moved its life by.</summary>
    public Dictionary<long, long> Dealt { get; } = [];

    /// <summary>Of the life that it takes to kill it, from 0.</summary>
    public double ShareOf(long attacker) =>
        Dealt.GetValueOrDefault(attacker) / (IsTugOfWar ? MaxHealth / 2.0 : MaxHealth);

    public void Reset(int life, int full) => (Health, MaxHealth) = (life, full);

    /// <summary>The games do not believe every place either.</summary>
    public void PutAt(Vector3 place, TimeSpan now)
    {
        if (KQ_UnitBase.IsPlausible(place))
            (Place, PlacedAt) = (place, now);
    }

    /// <summary>Gives the change that there was room for.</summary>
    public int Change(long by) => -Health + (Health = (int)Math.Clamp(Health + by, 0, MaxHealth));

    /// <summary>Its time is up, or it has fallen off the level.</summary>
    public void End()
    {
        if (IsDead)
            return;
        Health = 0;
        LastBlow = default;
    }
}

/// <summary>The lives in a room. It applies each defend request just as every client will apply the answer.</summary>
internal sealed class Fight(Room room)
{
    /// <summary>
    /// Far above what the strongest hero deals in one hit, and far below where sums of hits overflow.
    /// </summary>
    public const int GreatestDamage = 100_000_000;

    private const byte Character = (byte)KQ_UnitType.Char;

    private readonly List<(Fighter Victim, Fighter? Killer)> fallen = [];
    private readonly HitLimits blows = new(room);

    /// <summary>
    /// Heroes and bots, in the order in which they came. A hero stays when his player is cut off, who may come back.
    /// </summary>
    public OrderedDictionary<long, Fighter> Heroes { get; } = [];

    public OrderedDictionary<long, Fighter> Monsters { get; } = [];

    /// <summary>Whether a player may speak for that character: his own, or a bot that he has been given.</summary>
    public bool Plays(RoomMember member, long id) =>
        id == member.Account || Heroes.GetValueOrDefault(id)?.Owner == member.Account;

    /// <summary>The id must be one that no account has. The bot leaves with its host.</summary>
    public void AddBot(RoomMember host, long id, byte team)
    {
        Heroes[id] = new Fighter(id) { Owner = host.Account, Team = team };
        host.Connection.Send(new CS_BOTADD_ACK { lUnitID = id, btTeam = team });
    }

    public void RemoveBot(long id)
    {
        if (Heroes.Remove(id))
            room.Send(new CS_LEAVE_ACK { lUserID = id });
    }

    /// <summary>The answer for the whole room; none if the request is refused.</summary>
    public CS_DEFEND_ACK? Settle(RoomMember sender, CS_DEFEND_REQ request)
    {
        bool onHero = request.m_btTargetTYPE == Character;
        var target = (onHero ? Heroes : Monsters).GetValueOrDefault(request.m_lTargetID);
        if (!IsPossible(sender, request, onHero) || !room.Rules.IsActionAllowed(sender, request))
            return null;
        if (request.m_btAction == KQ_DefendAction.Damage && target != null && !CanHaveStruck(sender, target, request))
        {
            sender.Connection.Complain(
                CS_PROTOCOL.CS_DEFEND_REQ,
                $"{request.m_lAttackHost} can't have struck {target.Id} for {request.m_iDamage}."
            );
            return null;
        }

        // Whose answer was lost with the connection asks again. The potions have done their work, and only their count
        // is due.
        int? use = request is { m_btAction: KQ_DefendAction.Potion, m_vDV: [var named, ..] } ? named : null;
        if (use != null && use == target?.LastUse)
        {
            request.m_iDamage = 0;
            return Confirm(request);
        }

        // Who has fallen before his new level was confirmed has earned it all the same.
        bool revives = request.m_btAction == KQ_DefendAction.Revival;
        if (target is { IsDead: true } ? !revives && request.m_btAction != KQ_DefendAction.LevelUp : revives && !onHero)
            return null;
        if (request.m_btAction == KQ_DefendAction.Potion && !TakePotions(sender, request.m_lAttackHost))
            return null;
        if (target != null)
        {
            target.LastUse = use ?? target.LastUse;
            Apply(target, request);
        }

        return Confirm(request);
    }

    /// <summary>
    /// To be called once the answers have been sent, so that what follows from a death comes after it.
    /// </summary>
    public void ReportFallen()
    {
        var reported = fallen.ToArray();
        fallen.Clear();
        foreach (var (victim, killer) in reported)
            room.Rules.OnKilled(victim, killer);
    }

    /// <summary>
    /// For a client that has kept its units through a lost connection: the life that each has left by now, and who has
    /// seen to that. It plays the difference as a blow, so that whoever was away sees fall what has fallen, and gains
    /// by it as the others did.
    /// </summary>
    public IEnumerable<CS_DEFEND_ACK> LivesFor(RoomMember member) =>
        from fighter in Monsters.Values.Concat(Heroes.Values.Where(hero => hero.Owner == member.Account))
        where fighter.MaxHealth > 0
        select StateOf(fighter);

    public static CS_DEFEND_ACK StateOf(Fighter fighter) =>
        new()
        {
            m_btAction = KQ_DefendAction.SetHP,
            m_btAttackTYPE = fighter.LastBlow.Kind,
            m_lAttackHost = fighter.LastBlow.Id,
            m_btTeam = fighter.LastBlow.Team,
            m_btTargetTYPE = fighter.Owner == 0 ? (byte)KQ_UnitType.None : Character,
            m_lTargetID = fighter.Id,
            m_iDamage = fighter.Health,
        };

    /// <summary>None for a monster that the level does not have.</summary>
    public int? LifeInTable(int spawnId) => blows.Monsters.TryGetValue(spawnId, out var monster) ? monster.Life : null;

    private static bool TakePotions(RoomMember sender, long count) =>
        count is > 0 and <= Ledger.LargestAmount
        && new Ledger(sender.Service, sender.Account, "potion").TryCharge(KQ_ResourceType.hp_potion, count);

    private static CS_DEFEND_ACK Confirm(CS_DEFEND_REQ hit) =>
        new()
        {
            m_btAction = hit.m_btAction,
            m_btAttackTYPE = hit.m_btAttackTYPE,
            m_lAttackHost = hit.m_lAttackHost,
            m_btTargetTYPE = hit.m_btTargetTYPE,
            m_lTargetID = hit.m_lTargetID,
            m_iDamage = hit.m_iDamage,
            m_btTeam = hit.m_btTeam,
            m_vDT = hit.m_vDT,
            m_vDV = hit.m_vDV,
            m_fFreeFightAttackRate = float.IsFinite(hit.m_fFreeFightAttackRate) ? hit.m_fFreeFightAttackRate : 0,
        };

    private bool IsPossible(RoomMember sender, CS_DEFEND_REQ request, bool onHero)
    {
        bool onOwn = onHero && Plays(sender, request.m_lTargetID);
        if (request.m_btAction != KQ_DefendAction.Damage)
            return request.m_btAction <= KQ_DefendAction.LevelUp && onOwn && request.m_iDamage >= 0;

        // Nobody reports what two other players do to each other.
        bool byOther = request.m_btAttackTYPE == Character && !Plays(sender, request.m_lAttackHost);
        return !(onHero && !onOwn && byOther) && request.m_iDamage is >= -GreatestDamage and <= GreatestDamage;
    }

    private bool CanHaveStruck(RoomMember sender, Fighter target, CS_DEFEND_REQ hit)
    {
        if (
            target.Owner == sender.Account
            || sender.Service.FaultInjection.Feats.ContainsKey((hit.m_lAttackHost, hit.m_iDamage))
        )
        {
            return true;
        }

        bool byHero = hit.m_btAttackTYPE == Character;
        var attacker = (byHero ? Heroes : Monsters).GetValueOrDefault(hit.m_lAttackHost);
        if (
            target.Owner != 0
            && (
                byHero
                    ? attacker == null || (hit.m_iDamage > 0 && room.Rules.AreAllies(attacker, target))
                    : attacker?.Drivers.Contains(sender.Account) != true
            )
        )
        {
            return false;
        }

        long size = Math.Abs((long)hit.m_iDamage);
        if (attacker == null)
            return blows.IsInPowerOfLevel(size);

        // What a hero throws back at a monster is a share of its own blow, and carries no skill's rate.
        return blows.IsInReach(attacker, target)
            && (
                blows.IsInPowerOf(attacker, size)
                || (target.Owner == 0 && hit.m_fFreeFightAttackRate == 0 && blows.IsInPowerOf(target, size))
            );
    }

    private void Apply(Fighter target, CS_DEFEND_REQ request)
    {
        switch (request.m_btAction)
        {
            case KQ_DefendAction.Damage:
                Strike(target, request);
                break;
            case KQ_DefendAction.Potion:
                target.Change(request.m_iDamage);
                break;
            case KQ_DefendAction.LevelUp when !target.IsDead:
                target.Change(target.MaxHealth);
                break;
            case KQ_DefendAction.SetHP:
            case KQ_DefendAction.Revival when target.IsDead:
                target.Reset(request.m_iDamage, Math.Max(target.MaxHealth, request.m_iDamage));
                break;
        }
    }

    private void Strike(Fighter target, CS_DEFEND_REQ hit)
    {
        var attacker = hit.m_btAttackTYPE == Character ? Heroes.GetValueOrDefault(hit.m_lAttackHost) : null;
        int change = target.Change(-hit.m_iDamage);
        if (attacker != null)
        {
            hit.m_btTeam = attacker.Team;
            if (change < 0 || (target.IsTugOfWar && change > 0))
                target.Dealt[attacker.Id] = target.Dealt.GetValueOrDefault(attacker.Id) + Math.Abs(change);
        }

        target.LastBlow = (hit.m_btAttackTYPE, hit.m_lAttackHost, hit.m_btTeam);
        room.Rules.OnHit(target, attacker, hit);
        if (target.IsDead)
            fallen.Add((target, attacker));
    }
}

namespace Orvane.Service;

/// <summary>
/// Counts the health of all fighters in a room. Games report hits, potions and revivals, and apply them only when the
/// room has confirmed them.
/// </summary>
internal sealed class Fight(Room room)
{
    /// <summary>
    /// The most damage that one hit may report. It is far above what the strongest hero can do, and low enough for sums
    /// of many hits.
    /// </summary>
    public const int MaxDamage = 100_000_000;

    private const byte Character = (byte)KQ_UnitType.Char;

    private readonly List<(Fighter Victim, Fighter? Killer)> unreportedDeaths = [];
    private readonly HitLimits hitLimits = new(room);

    /// <summary>
    /// Heroes and bots by id, in the order in which they joined. The hero of a disconnected player stays, because the
    /// player may come back.
    /// </summary>
    public OrderedDictionary<long, Fighter> Heroes { get; } = [];

    public OrderedDictionary<long, Fighter> Monsters { get; } = [];

    /// <summary>
    /// Creates the message that sets a fighter's health in all games. It names the last attacker, so that a death is
    /// credited correctly.
    /// </summary>
    public static CS_DEFEND_ACK CreateHealthMessage(Fighter fighter) =>
        new()
        {
            m_btAction = KQ_DefendAction.SetHP,
            m_btAttackTYPE = fighter.LastHit.Kind,
            m_lAttackHost = fighter.LastHit.Id,
            m_btTeam = fighter.LastHit.Team,
            m_btTargetTYPE = fighter.IsMonster ? (byte)KQ_UnitType.None : Character,
            m_lTargetID = fighter.Id,
            m_iDamage = fighter.Health,
        };

    /// <summary>True if the id is the player's own hero, or a bot that the player's game controls.</summary>
    public bool IsUnitOf(RoomMember player, long unitId) =>
        unitId == player.Account || Heroes.GetValueOrDefault(unitId)?.Owner == player.Account;

    /// <summary>Adds a bot that the host's game controls. The bot leaves together with its host.</summary>
    /// <param name="id">An id that no account has.</param>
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

    /// <summary>
    /// Checks a reported hit, potion, revival or level-up, and applies it to the target's health. Returns the
    /// confirmation for all players of the room, or null if the request is refused.
    /// </summary>
    public CS_DEFEND_ACK? ApplyRequest(RoomMember sender, CS_DEFEND_REQ request)
    {
        bool isTargetHero = request.m_btTargetTYPE == Character;
        var target = (isTargetHero ? Heroes : Monsters).GetValueOrDefault(request.m_lTargetID);
        if (!MayReport(sender, request, isTargetHero) || !room.Rules.IsActionAllowed(sender, request))
            return null;

        if (request.m_btAction == KQ_DefendAction.Potion)
            return ApplyPotions(sender, target, request);

        // The room may not know the target: a hero can have just left, and only a limited number of monsters is stored.
        // Then there is no health to check or change, and the request is only passed on.
        if (target == null)
            return CreateConfirmation(request);
        if (!IsPossible(sender, target, request))
            return null;

        ChangeTarget(target, request);
        return CreateConfirmation(request);
    }

    /// <summary>
    /// Charges a player for potions, and heals the target by "m_iDamage". Returns null if that is not possible.
    /// </summary>
    /// <param name="target">
    /// The player's hero or bot. Null if the room does not know it. The potions are charged all the same.
    /// </param>
    private CS_DEFEND_ACK? ApplyPotions(RoomMember sender, Fighter? target, CS_DEFEND_REQ request)
    {
        // A client repeats the request if the connection broke before the confirmation arrived. The potions have healed
        // already, so the second confirmation heals nothing, and only lets the client update its number of potions.
        if (IsRepeatedPotionUse(target, request))
        {
            request.m_iDamage = 0;
            return CreateConfirmation(request);
        }

        bool isPossible = target == null || IsPossible(sender, target, request);
        if (!isPossible || !TryUsePotions(sender, target, request))
            return null;

        target?.ChangeHealth(request.m_iDamage);
        return CreateConfirmation(request);
    }

    /// <summary>
    /// Tells the room's rules who has died. Call it after the confirmations have been sent, so that the games get the
    /// rewards and other consequences of a death after the deadly hit.
    /// </summary>
    public void ReportDeaths()
    {
        var deaths = unreportedDeaths.ToArray();
        unreportedDeaths.Clear();
        foreach (var (victim, killer) in deaths)
            room.Rules.OnKilled(victim, killer);
    }

    /// <summary>
    /// Returns the current health of all monsters and of the player's own units, for a game that has lost the
    /// connection for a while. The game shows the difference as a hit of the last attacker, so the player sees the
    /// deaths and gets the same rewards as everybody else.
    /// </summary>
    public IEnumerable<CS_DEFEND_ACK> GetHealthMessagesFor(RoomMember member)
    {
        var ownUnits = Heroes.Values.Where(hero => hero.Owner == member.Account);
        return Monsters.Values.Concat(ownUnits).Where(fighter => fighter.MaxHealth > 0).Select(CreateHealthMessage);
    }

    /// <summary>
    /// Returns a monster's health by the tables of the level, or null if the level has no such spawn.
    /// </summary>
    public int? FindTableHealth(int spawnId) =>
        hitLimits.Monsters.TryGetValue(spawnId, out var monster) ? monster.Health : null;

    /// <summary>
    /// Returns the number by which a repeated request to drink potions is recognised, or null if it has none.
    /// </summary>
    private static int? PotionUseOf(CS_DEFEND_REQ request) => request.m_vDV.Count > 0 ? request.m_vDV[0] : null;

    private static bool IsRepeatedPotionUse(Fighter? target, CS_DEFEND_REQ request)
    {
        int? potionUse = PotionUseOf(request);
        return potionUse != null && potionUse == target?.LastPotionUse;
    }

    /// <summary>Charges the player for the potions. Returns false if they don't have so many.</summary>
    private static bool TryUsePotions(RoomMember sender, Fighter? target, CS_DEFEND_REQ request)
    {
        // For potions, this member has their number.
        long count = request.m_lAttackHost;
        if (count is <= 0 or > Ledger.LargestAmount)
            return false;

        bool isPaid = new Ledger(sender.Service, sender.Account, "potion").TryCharge(KQ_ResourceType.hp_potion, count);
        if (isPaid && target != null)
            target.LastPotionUse = PotionUseOf(request) ?? target.LastPotionUse;
        return isPaid;
    }

    private static CS_DEFEND_ACK CreateConfirmation(CS_DEFEND_REQ request) =>
        new()
        {
            m_btAction = request.m_btAction,
            m_btAttackTYPE = request.m_btAttackTYPE,
            m_lAttackHost = request.m_lAttackHost,
            m_btTargetTYPE = request.m_btTargetTYPE,
            m_lTargetID = request.m_lTargetID,
            m_iDamage = request.m_iDamage,
            m_btTeam = request.m_btTeam,
            m_vDT = request.m_vDT,
            m_vDV = request.m_vDV,
            m_fFreeFightAttackRate = float.IsFinite(request.m_fFreeFightAttackRate)
                ? request.m_fFreeFightAttackRate
                : 0,
        };

    /// <summary>
    /// Checks whether this player may send the request at all. A player reports potions, revivals and level-ups only of
    /// the own hero and bots, and no hits between two heroes of other players.
    /// </summary>
    private bool MayReport(RoomMember sender, CS_DEFEND_REQ request, bool isTargetHero)
    {
        bool isOwnTarget = isTargetHero && IsUnitOf(sender, request.m_lTargetID);
        if (request.m_btAction != KQ_DefendAction.Damage)
            return isOwnTarget && request.m_btAction <= KQ_DefendAction.LevelUp && request.m_iDamage >= 0;

        bool isForeignTarget = isTargetHero && !isOwnTarget;
        bool isForeignAttacker = request.m_btAttackTYPE == Character && !IsUnitOf(sender, request.m_lAttackHost);
        if (isForeignTarget && isForeignAttacker)
            return false;
        return request.m_iDamage is >= -MaxDamage and <= MaxDamage;
    }

    /// <summary>Checks whether the hit or other action is possible for the target as it is now.</summary>
    private bool IsPossible(RoomMember sender, Fighter target, CS_DEFEND_REQ request)
    {
        bool isHit = request.m_btAction == KQ_DefendAction.Damage;
        if (isHit && !IsHitPossible(sender, target, request))
        {
            sender.Connection.LogDropped(
                CS_PROTOCOL.CS_DEFEND_REQ,
                $"{request.m_lAttackHost} can't have struck {target.Id} for {request.m_iDamage}."
            );
            return false;
        }

        // A dead hero can only be revived. A new level may still be reported after the death, but does not revive.
        bool worksOnDead = request.m_btAction is KQ_DefendAction.Revival or KQ_DefendAction.LevelUp;
        return !target.IsDead || worksOnDead;
    }

    /// <summary>
    /// Checks whether the attacker may hit the target, and is close and strong enough. Without this, a manipulated
    /// game could kill others from anywhere.
    /// </summary>
    private bool IsHitPossible(RoomMember sender, Fighter target, CS_DEFEND_REQ hit)
    {
        // Players cannot cheat by hitting themselves.
        bool isOwnTarget = target.Owner == sender.Account;
        if (isOwnTarget || IsExemptForTest(sender, hit))
            return true;

        bool isAttackerHero = hit.m_btAttackTYPE == Character;
        var attacker = (isAttackerHero ? Heroes : Monsters).GetValueOrDefault(hit.m_lAttackHost);
        if (!target.IsMonster && !MayHitHero(sender, attacker, isAttackerHero, target, hit.m_iDamage))
            return false;
        return IsDamagePossible(attacker, target, hit);
    }

    /// <summary>Checks whether the attacker is close and strong enough for a hit.</summary>
    /// <param name="attacker">Null if a trap or another part of the level has hit the target.</param>
    private bool IsDamagePossible(Fighter? attacker, Fighter target, CS_DEFEND_REQ hit)
    {
        // A hit with negative damage heals, and has the same limits.
        long damage = Math.Abs((long)hit.m_iDamage);
        if (attacker == null)
            return hitLimits.CanLevelDeal(damage);
        if (!hitLimits.IsInReach(attacker, target))
            return false;

        // A weak hero can deal more damage by reflecting the hit of a strong monster.
        return hitLimits.CanDeal(attacker, damage) || CanBeReflected(target, hit, damage);
    }

    private static bool IsExemptForTest(RoomMember sender, CS_DEFEND_REQ hit) =>
        sender.Service.FaultInjection.UncheckedHits.ContainsKey((hit.m_lAttackHost, hit.m_iDamage));

    /// <summary>
    /// Some heroes reflect a part of the damage that a monster has done to them. Then the monster's own strength is the
    /// limit.
    /// </summary>
    private bool CanBeReflected(Fighter target, CS_DEFEND_REQ hit, long damage)
    {
        // No skill causes such a hit, so it has no attack rate.
        bool isWithoutSkill = hit.m_fFreeFightAttackRate == 0;
        return target.IsMonster && isWithoutSkill && hitLimits.CanDeal(target, damage);
    }

    /// <summary>
    /// Checks whether an attacker may hit another player's hero: another hero who is no ally, or a monster that the
    /// sender's game has controlled. Allies may only heal each other, which is a hit with negative damage.
    /// </summary>
    private bool MayHitHero(RoomMember sender, Fighter? attacker, bool isAttackerHero, Fighter target, int damage)
    {
        if (attacker == null)
            return false;
        if (!isAttackerHero)
            return attacker.Controllers.Contains(sender.Account);
        return damage <= 0 || !room.Rules.AreAllies(attacker, target);
    }

    /// <summary>
    /// Changes the health of the target, depending on the kind of request. Despite its name, "m_iDamage" is the new
    /// health for a revival and for "SetHP".
    /// </summary>
    private void ChangeTarget(Fighter target, CS_DEFEND_REQ request)
    {
        switch (request.m_btAction)
        {
            case KQ_DefendAction.Damage:
                ApplyHit(target, request);
                break;
            case KQ_DefendAction.LevelUp when !target.IsDead:
                // Heals the hero completely.
                target.ChangeHealth(target.MaxHealth);
                break;
            case KQ_DefendAction.SetHP:
                SetReportedHealth(target, request.m_iDamage);
                break;
            case KQ_DefendAction.Revival when target.IsDead:
                SetReportedHealth(target, request.m_iDamage);
                room.Rules.OnRevived(target);
                break;
        }
    }

    /// <summary>
    /// Sets the health that a hero's own game has reported. Only that game knows the maximum, so the room takes the
    /// highest health so far.
    /// </summary>
    private static void SetReportedHealth(Fighter hero, int health) =>
        hero.SetHealth(health, Math.Max(hero.MaxHealth, health));

    /// <summary>
    /// Subtracts the damage of a hit, and counts it for the attacker if that is a hero. A death is only noted here, and
    /// reported when all players have been told of the hit.
    /// </summary>
    private void ApplyHit(Fighter target, CS_DEFEND_REQ hit)
    {
        var attackingHero = hit.m_btAttackTYPE == Character ? Heroes.GetValueOrDefault(hit.m_lAttackHost) : null;

        // The confirmation is created from this request, so it has to name the attacker's real team.
        if (attackingHero != null)
            hit.m_btTeam = attackingHero.Team;

        int healthChange = target.ChangeHealth(-hit.m_iDamage);
        if (attackingHero != null)
            CreditAttacker(target, attackingHero, healthChange);

        target.LastHit = (hit.m_btAttackTYPE, hit.m_lAttackHost, hit.m_btTeam);
        room.Rules.OnHit(target, attackingHero, hit);
        if (target.IsDead)
            unreportedDeaths.Add((target, attackingHero));
    }

    private static void CreditAttacker(Fighter target, Fighter attacker, int healthChange)
    {
        // In a tug of war, one team wins by adding health.
        bool countsAsDamage = healthChange < 0 || (target.IsTugOfWar && healthChange > 0);
        if (!countsAsDamage)
            return;

        long earlierDamage = target.DamageByAttacker.GetValueOrDefault(attacker.Id);
        target.DamageByAttacker[attacker.Id] = earlierDamage + Math.Abs(healthChange);
    }
}

using System.Numerics;

namespace Orvane.Service;

/// <summary>
/// A hero, bot or monster of a room, with the health that the room has counted. A monster that is spawned again becomes
/// a new fighter.
/// </summary>
internal sealed class Fighter(long id)
{
    /// <summary>The account number of a hero, or the unit id of a bot or monster.</summary>
    public long Id => id;

    /// <summary>The account that plays this hero or hosts this bot, or 0 for a monster.</summary>
    public long Owner { get; init; }

    public byte Team { get; set; }

    /// <summary>The session of the hero's player. Null for bots, monsters and disconnected players.</summary>
    public RoomMember? Player { get; set; }

    /// <summary>When the player of this hero was last disconnected, by <see cref="ServiceClock.Elapsed"/>.</summary>
    public TimeSpan LeftAt { get; set; }

    /// <summary>The row of the level's spawn table that a monster comes from.</summary>
    public int SpawnId { get; init; }

    /// <summary>
    /// True if two teams pull the health in opposite directions. The fighter is dead when it has no health left, and
    /// also when its health is full.
    /// </summary>
    public bool IsTugOfWar { get; init; }

    public int Health { get; private set; }

    /// <summary>0 until the player or the level's table has told the health.</summary>
    public int MaxHealth { get; private set; }

    public bool IsDead => MaxHealth > 0 && (Health <= 0 || (IsTugOfWar && Health >= MaxHealth));

    public bool IsMonster => Owner == 0;

    public bool IsBot => !IsMonster && Owner != id;

    /// <summary>Identifies the last request to drink potions. Null before the first.</summary>
    public int? LastPotionUse { get; set; }

    /// <summary>The last known position, or null if none is known yet.</summary>
    public Vector3? Position { get; private set; }

    /// <summary>When the position was reported, by <see cref="ServiceClock.Elapsed"/>.</summary>
    public TimeSpan PositionTime { get; private set; }

    /// <summary>
    /// All accounts whose games have controlled this monster. Another game can take over a monster in the middle of its
    /// attack, so the hits that former controllers report are valid too.
    /// </summary>
    public HashSet<long> Controllers { get; } = [];

    /// <summary>The most damage that one hit of this fighter can do, when it was last calculated.</summary>
    public long MaxHitDamage { get; set; }

    /// <summary>The earliest time at which <see cref="MaxHitDamage"/> may be calculated again.</summary>
    public TimeSpan NextMeasurement { get; set; }

    /// <summary>
    /// The unit type, id and team of the last attacker. All are 0 if the fighter has died without a hit.
    /// </summary>
    public (byte Kind, long Id, byte Team) LastHit { get; set; }

    /// <summary>How much health each hero or bot has taken from this fighter.</summary>
    public Dictionary<long, long> DamageByAttacker { get; } = [];

    /// <summary>
    /// Returns which part of the damage that kills this fighter was done by an attacker: 0 for none, 1 for all.
    /// </summary>
    public double DamageShareOf(long attacker)
    {
        // A tug of war begins in the middle, so half of the health decides it.
        double deadlyDamage = IsTugOfWar ? MaxHealth / 2.0 : MaxHealth;
        return DamageByAttacker.GetValueOrDefault(attacker) / deadlyDamage;
    }

    public void SetHealth(int health, int maxHealth)
    {
        Health = health;
        MaxHealth = maxHealth;
    }

    /// <summary>Notes a reported position, unless it is so far away that the games ignore it too.</summary>
    public void SetPosition(Vector3 position, TimeSpan now)
    {
        if (!KQ_UnitBase.IsPlausible(position))
            return;
        Position = position;
        PositionTime = now;
    }

    /// <summary>
    /// Adds to the health, between 0 and the maximum, and returns by how much the health has really changed.
    /// </summary>
    public int ChangeHealth(int change)
    {
        int oldHealth = Health;
        Health = (int)Math.Clamp((long)oldHealth + change, 0, MaxHealth);
        return Health - oldHealth;
    }

    /// <summary>Kills a fighter without an attacker: its time is up, or it has fallen out of the level.</summary>
    public void Kill()
    {
        if (IsDead)
            return;
        Health = 0;
        LastHit = default;
    }
}

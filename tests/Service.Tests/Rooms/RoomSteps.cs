using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>How the service answers the login to a room.</summary>
internal enum RoomLogin
{
    Accepted = 0,
    Refused = 1,
    FightIsOver = 2,
    Kicked = 3,
    NotStarted = 4,
    OtherDevice = 5,
    WrongVersion = 6,
}

/// <summary>What players do in many kinds of rooms, and what their games report there.</summary>
internal static class RoomSteps
{
    private const byte HeroUnit = (byte)KQ_UnitType.Char;
    private const byte MonsterUnit = (byte)KQ_UnitType.None;

    /// <summary>A monster has the id of its row in the spawn table, plus this number.</summary>
    private const long FirstMonsterId = 10_000;

    public static RoomLogin LoginResult(this BareSession session) => (RoomLogin)session.LoginReply.nResult;

    /// <summary>
    /// Tells the room that the stage has loaded. From then on, the room may ask this player's game to spawn monsters.
    /// </summary>
    public static void ReportStageLoaded(this BareSession session) => new CS_OBJACT_LIST_REQ().Send(session);

    /// <summary>Invites another player into the room, and waits until the invitation has arrived.</summary>
    /// <param name="guest">The guest's session in another room.</param>
    public static CS_FRIENDINVITE_ACK Invite(this BareSession host, BareSession guest)
    {
        new CS_FRIENDINVITE_REQ { lTargetID = guest.Account }.Send(host);
        return guest.Receive<CS_FRIENDINVITE_ACK>();
    }

    public static long MonsterIdOf(int spawnId) => FirstMonsterId + spawnId;

    /// <summary>
    /// Reports a monster that this player's game controls. The first report of a monster spawns it in the room.
    /// </summary>
    /// <param name="x">Position of the monster. Heroes can only hit what is near them.</param>
    public static void SpawnOrUpdateMonster(this BareSession game, int spawnId, int health, float x = 0)
    {
        game.SendMonsterState(spawnId, health, monster => monster.m_vDATA.m_fPosX = x);
        game.ReadWaitingMessages();
    }

    /// <summary>
    /// Like <see cref="SpawnOrUpdateMonster"/>, but does not wait until the room has handled the report.
    /// </summary>
    public static void SendMonsterState(this BareSession game, int spawnId, int health, Action<CC_UNIT>? change = null)
    {
        var state = new CC_UNIT_DATA { m_iHP = health, m_lHostID = game.Account };
        var monster = new CC_UNIT(state) { m_iSpawnID = spawnId };
        change?.Invoke(monster);
        game.ReportObjectState(KQ_NetOBJType.Unit, MonsterIdOf(spawnId), monster);
    }

    /// <summary>
    /// Reports a hit of the player's own hero on a monster. Returns true if the room has confirmed it.
    /// </summary>
    public static bool HitMonster(this BareSession attacker, int spawnId, int damage) =>
        attacker.TryReport(HitOnMonster(attacker.Account, spawnId, damage));

    public static CS_DEFEND_REQ HitOnMonster(long attacker, int spawnId, int damage) =>
        new()
        {
            m_btAttackTYPE = HeroUnit,
            m_lAttackHost = attacker,
            m_btTargetTYPE = MonsterUnit,
            m_lTargetID = MonsterIdOf(spawnId),
            m_iDamage = damage,
        };

    public static CS_DEFEND_REQ HitOnHero(long attacker, long target, int damage) =>
        new()
        {
            m_btAttackTYPE = HeroUnit,
            m_lAttackHost = attacker,
            m_btTargetTYPE = HeroUnit,
            m_lTargetID = target,
            m_iDamage = damage,
        };

    /// <summary>Something that happens to a hero without an attacker, such as a revival.</summary>
    /// <param name="action">One of <see cref="KQ_DefendAction"/>.</param>
    public static CS_DEFEND_REQ ActionOnHero(byte action, long hero, int health) =>
        new()
        {
            m_btAction = action,
            m_btTargetTYPE = HeroUnit,
            m_lTargetID = hero,
            m_iDamage = health,
        };

    /// <summary>Reports a hit or another action to the room. Returns true if the room has confirmed it.</summary>
    public static bool TryReport(this BareSession game, CS_DEFEND_REQ action)
    {
        game.ReadWaitingMessages();
        action.Send(game);
        return game.ReadWaitingMessages().Contains(CS_PROTOCOL.CS_DEFEND_ACK);
    }

    /// <summary>Returns what a boss has dropped for the player in this stage. Each boss adds new entries.</summary>
    public static List<Drop> GetDrops(this BareSession player, int bossSpawnId)
    {
        player.ReadWaitingMessages();
        new CS_MONITEMDROP_REQ { iSpawnID = bossSpawnId, lstUserID = [player.Account] }.Send(player);
        var drops = player.Receive<CS_MONITEMDROP_ACK>();
        return [.. drops.lstType.Zip(drops.lstGain, (type, count) => new Drop((KQ_ResourceType)type, count))];
    }
}

internal sealed record Drop(KQ_ResourceType Resource, int Count);

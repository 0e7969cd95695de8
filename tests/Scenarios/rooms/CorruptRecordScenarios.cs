using System.Collections;

namespace Orvane.Scenarios;

/// <summary>
/// Clients send each other records through the room, which does not check them. So another client can send anything.
/// </summary>
public sealed class CorruptRecordScenarios : SharedStage
{
    private readonly Random random = new(5);

    /// <summary>Clients tell each other in records what their heroes and monsters do.</summary>
    [Fact]
    public void Corrupt_records_from_other_clients_neither_stop_the_game_nor_change_the_account()
    {
        var player = Enter(Hero("Ada"));
        string accountBefore = DescribeAccount(player);

        // Each round has other random errors.
        for (int round = 0; round < 400; round++)
        {
            ReceiveCorruptRecords(player, round);

            // Make the hero invulnerable, because a death would end the fight.
            player.HeroInStage.EnableImmotal();

            // The game handles the records. The test fails if it logs an error.
            player.Step();

            // No unit has been moved to an impossible place.
            Assert.All(player.Stage.a_dicUNIT.Values, unit =>
                Assert.True(float.IsFinite(unit.Owner.Position.Length()))
            );
        }

        Assert.Equal(accountBefore, DescribeAccount(player));
    }

    /// <summary>
    /// Lets the game receive records of one of three other heroes and one of six monsters, with random errors.
    /// </summary>
    private void ReceiveCorruptRecords(Player player, int round)
    {
        int otherHero = 5000 + round % 3;
        int monster = round % 6;
        var entering = CreateEnterRecord(player, otherHero);
        var heroState = new CC_CHAR_UNIT(player.HeroInStage.GetCC_UNIT_DATA(), otherHero, bAuto: true);
        var monsterData = new CC_UNIT_DATA { m_iHP = 500, m_lHostID = 5000 };
        var monsterState = new CC_UNIT(monsterData) { m_iSpawnID = 201 + monster };
        var movement = new CC_JOYCMD { m_lUnitID = otherHero, m_btUnitTYPE = (byte)KQ_UnitType.Char };
        Corrupt(entering);
        Corrupt(heroState);
        Corrupt(monsterState);
        Corrupt(movement);

        var stage = player.Stage;
        stage.OnCC_ENTER(entering);
        stage.OnCC_CHAR_UNIT(heroState);
        stage.OnCC_UNIT(monsterState, 10201 + monster);
        stage.OnCC_JOYCMD(movement);
        stage.OnCC_SUBJUGATE_INFO(new CC_SUBJUGATE_INFO { m_lstUserID = [1, 2, 3], m_iDamage = [int.MaxValue] });
    }

    private static string DescribeAccount(Player player)
    {
        var hero = player.HeroRecord;
        return $"""
            {hero.a_lEXP} experience, {hero.a_vITEMs.Count} items, {hero.GetSTAT(KQ_StatType.AP)} attack
            {player.Account.a_lGold} gold
            """;
    }

    /// <summary>Returns the record with which a hero enters the room. It looks like the player's own hero.</summary>
    private static CC_ENTER CreateEnterRecord(Player player, int heroId)
    {
        var record = new CC_ENTER(player.HeroInStage.GetCC_UNIT_DATA())
        {
            m_lUnitID = heroId,
            m_vBuffChar = new CC_BUFF { m_vBuffIDs = [11, 12], m_iDurations = [5] },
        };
        player.HeroRecord.WriteToRecord(record);
        record.m_vCOSTUMEs = [new()];
        record.m_vANCIENTs = [new()];
        record.m_vTRIGGERs = [new()];
        record.m_vACTIONs = [new()];
        return record;
    }

    /// <summary>Replaces some values in the record, and sometimes removes the first item of a list.</summary>
    private void Corrupt(object record)
    {
        // The IDs stay, because the game ignores records of unknown units.
        foreach (var field in record.GetType().GetFields().Where(field => !field.Name.EndsWith("UnitID")))
        {
            object? value = field.GetValue(record);
            if (value is IList list)
                CorruptList(list);
            else if (value != null)
                field.SetValue(record, CorruptValue(value));
        }
    }

    private void CorruptList(IList list)
    {
        for (int i = 0; i < list.Count; i++)
            list[i] = CorruptValue(list[i]!);
        if (list.Count > 0 && random.Next(8) == 0)
            list.RemoveAt(0);
    }

    private object CorruptValue(object value)
    {
        if (value is not (ValueType or string))
            Corrupt(value);

        // Most values stay, so that the game does not ignore the whole record.
        if (random.Next(6) > 0)
            return value;

        return value switch
        {
            int => OneOf(-1, 0, 1, 7, 1001, int.MaxValue, int.MinValue),
            long => OneOf(-1, 0, long.MaxValue, long.MinValue),
            float => OneOf(float.NaN, float.PositiveInfinity, -1e30f, 1e12f, 0),
            byte => (byte)random.Next(256),
            bool => random.Next(2) == 0,
            string => "[FF0000{0}{",
            _ => value,
        };
    }

    private T OneOf<T>(params T[] values) => values[random.Next(values.Length)];
}

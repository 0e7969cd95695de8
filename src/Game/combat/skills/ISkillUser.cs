namespace Orvane.Game;

/// <summary>What a skill's cooldown needs to know of the unit that uses it.</summary>
public interface ISkillUser
{
    /// <summary>None for a monster.</summary>
    KQ_CharacterDB? a_vCharacterDB { get; }

    float GetBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StatType eStatType);
}

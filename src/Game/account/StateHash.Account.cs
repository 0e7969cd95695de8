namespace Orvane.Game;

public partial struct StateHash
{
    /// <summary>Adds the amounts of all resources.</summary>
    public void AddWealth()
    {
        foreach (var (eType, lHeld) in Account.a_dicResources)
        {
            Add((long)eType);
            Add(lHeld);
        }
    }

    /// <summary>Adds the nickname, and the experience and level of the selected hero.</summary>
    public void AddHero()
    {
        Add(Account.a_strNickName);
        Add(Account.a_btSlotIndex);
        Add(Account.GetCharacterDB()?.a_lEXP ?? 0);

        // The level changes later than the experience, when the stats are calculated again.
        Add(Account.GetCharacterDB()?.a_iLevel ?? 0);
    }
}

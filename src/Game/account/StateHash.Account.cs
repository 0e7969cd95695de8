namespace Orvane.Game;

public partial struct StateHash
{
    /// <summary>Every balance of the account.</summary>
    public void AddWealth()
    {
        foreach (var (eType, lHeld) in Account.a_dicResources)
        {
            Add((long)eType);
            Add(lHeld);
        }
    }

    /// <summary>Who plays, and how far he has come.</summary>
    public void AddHero()
    {
        Add(Account.a_strNickName);
        Add(Account.a_btSlotIndex);
        Add(Account.GetCharacterDB()?.a_lEXP ?? 0);

        // It follows the experience only when the stats are next computed.
        Add(Account.GetCharacterDB()?.a_iLevel ?? 0);
    }
}

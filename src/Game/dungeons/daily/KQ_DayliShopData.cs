namespace Orvane.Game;

/// <summary>What multiplying the reward of the daily dungeon costs at one difficulty.</summary>
public sealed class KQ_DayliShopData(JsonNode vDATA)
{
    public byte a_btDifficulty { get; } = KQ_JSONCtrl.GetBYTE(vDATA, "Difficulty");

    public int a_iRate { get; } = KQ_JSONCtrl.GetINT(vDATA, "Rate");

    public int a_iPrice { get; } = KQ_JSONCtrl.GetINT(vDATA, "Price");
}

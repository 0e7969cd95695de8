namespace Orvane.Game;

/// <summary>Price of one reward multiplier of the daily dungeon.</summary>
public sealed class KQ_DayliShopData(JsonNode vDATA)
{
    /// <summary>The <see cref="KQ_Difficulty"/> to which the price applies.</summary>
    public byte a_btDifficulty { get; } = KQ_JSONCtrl.GetBYTE(vDATA, "Difficulty");

    /// <summary>The multiplier.</summary>
    public int a_iRate { get; } = KQ_JSONCtrl.GetINT(vDATA, "Rate");

    /// <summary>In odin, on top of the price of the run.</summary>
    public int a_iPrice { get; } = KQ_JSONCtrl.GetINT(vDATA, "Price");
}

namespace Orvane.Game;

/// <summary>The settings that the guild screens hand to a territory or plunder battle.</summary>
public sealed class KQ_TerritoryConfig
{
    public int a_iAlongTerritoryID { get; set; } = 1;

    public string a_strPlunderAttackGuild { get; set; } = "";

    /// <summary>A plunder battle has ended and the town has yet to show its outcome.</summary>
    public bool a_bPlunderEndCheck { get; set; }
}

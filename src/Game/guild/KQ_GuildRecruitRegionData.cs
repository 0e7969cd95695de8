namespace Orvane.Game;

/// <summary>A region in which a guild looks for new members.</summary>
public sealed class KQ_GuildRecruitRegionData
{
    public int a_iID { get; private set; }

    public string a_strRegionNameKEY { get; private set; } = "";

    public void Load(JsonNode vDATA)
    {
        a_iID = KQ_JSONCtrl.GetINT(vDATA, "ID");
        a_strRegionNameKEY = KQ_JSONCtrl.Get(vDATA, "RegionNameKey", "");
    }
}

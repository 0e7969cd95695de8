namespace Orvane.Game;

/// <summary>One value of the territory war; the id says which.</summary>
[ChartRow(KQ_ChartType.GuildTerritoryBasic)]
public class KQ_GuildTerritoryBasicData : KQ_ChartData
{
    public float a_fDATA { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_fDATA = KQ_JSONCtrl.GetFLOAT(vData, "fData");
    }
}

/// <summary>The guild that holds a territory.</summary>
public partial class KQ_GuildTerritoryOccupyDATA
{
    /// <summary>0 or less while nobody does.</summary>
    public int a_iGuildNo { get; set; }

    public string a_strGuildName { get; set; } = "";

    public int a_iSymbolID { get; set; } = -1;
}

/// <summary>A territory and its two battles.</summary>
[ChartRow(KQ_ChartType.GuildTerritoryMap)]
public class KQ_GuildTerritoryMapData : KQ_ChartData
{
    public int a_iTerritoryStageID { get; private set; }
    public int a_iPlunderStageID { get; private set; }
    public int a_iGoldMin { get; private set; }
    public int a_iGoldMax { get; private set; }
    public string a_strMapNameKEY { get; private set; } = "";
    public int a_iPlunderTier { get; private set; }
    public KQ_GuildTerritoryOccupyDATA? a_vOccupyDATA { get; set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_iTerritoryStageID = KQ_JSONCtrl.GetINT(vData, "iTerritoryStageID");
        a_iPlunderStageID = KQ_JSONCtrl.GetINT(vData, "iPlunderStageID");
        a_iGoldMin = KQ_JSONCtrl.GetINT(vData, "iGoldMin");
        a_iGoldMax = KQ_JSONCtrl.GetINT(vData, "iGoldMax");
        a_strMapNameKEY = KQ_JSONCtrl.Get(vData, "strMapNameKEY", "");
        a_iPlunderTier = KQ_JSONCtrl.GetINT(vData, "iPlunderTier");
    }
}

/// <summary>The weekly reward of a territory rank; the rank is the row's place in the table.</summary>
[ChartRow(KQ_ChartType.GuildTerritoyReward)]
public class KQ_GuildTerritoryRewardData : KQ_ChartData
{
    public int a_iCutLine { get; private set; }
    public KQ_WeeklyRewardType a_eRewardType { get; private set; }
    public float a_fRewardGold { get; private set; }
    public float a_fRewardFame { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_iCutLine = KQ_JSONCtrl.GetINT(vData, "iValue");
        a_eRewardType = (KQ_WeeklyRewardType)KQ_JSONCtrl.GetBYTE(vData, "btType");
        a_fRewardGold = KQ_JSONCtrl.GetFLOAT(vData, "fRewardGold");
        a_fRewardFame = KQ_JSONCtrl.GetFLOAT(vData, "fRewardFame");
    }
}

/// <summary>The daily reward of a plunder rank in a league.</summary>
[ChartRow(KQ_ChartType.GuildPlunderReward)]
public class KQ_GuildPlunderRewardData : KQ_ChartData
{
    public KQ_GuildLeague a_eLeague { get; private set; }
    public int a_iRank { get; private set; }
    public int a_iTerriPoint { get; private set; }
    public int a_iKeyPoint { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_eLeague = (KQ_GuildLeague)KQ_JSONCtrl.GetINT(vData, "iLeague");
        a_iRank = KQ_JSONCtrl.GetINT(vData, "iRank");
        a_iTerriPoint = KQ_JSONCtrl.GetINT(vData, "iTerriPoint");
        a_iKeyPoint = KQ_JSONCtrl.GetINT(vData, "iKeyPoint");
    }
}

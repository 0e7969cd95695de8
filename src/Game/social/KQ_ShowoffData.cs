namespace Orvane.Game;

/// <summary>A feat that is worth an announcement in the chat.</summary>
[ChartRow(KQ_ChartType.Showoff)]
public class KQ_ShowoffData : KQ_ChartData
{
    /// <summary>The rows of each pair of type and kind that has any, in table order.</summary>
    public static OrderedDictionary<(SHOW_TYPE, SHOW_KIND), List<KQ_ShowoffData>> m_vShowoffData =>
        RowIndex<(SHOW_TYPE, SHOW_KIND), KQ_ShowoffData>.Lists;

    public SHOW_TYPE a_eType { get; private set; }
    public SHOW_KIND a_eKind { get; private set; }
    public int a_iValue { get; private set; }
    public GROUP_TYPE a_eGroup { get; private set; }
    public string a_strTextKey { get; private set; } = "";
    public byte a_btNotifyToGuild { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_eType = (SHOW_TYPE)KQ_JSONCtrl.GetBYTE(vData, "btType");
        a_eKind = (SHOW_KIND)KQ_JSONCtrl.GetBYTE(vData, "btKind");
        a_iValue = KQ_JSONCtrl.GetINT(vData, "iValue");
        a_eGroup = (GROUP_TYPE)KQ_JSONCtrl.GetBYTE(vData, "btGroup");
        a_strTextKey = KQ_JSONCtrl.Get(vData, "strTextKEY", "");
        a_btNotifyToGuild = KQ_JSONCtrl.GetBYTE(vData, "btNotifyToGuild");
    }

    public static void ClearShowOffData() => m_vShowoffData.Clear();

    public static void Add(KQ_ShowoffData vRow) => RowIndex<(SHOW_TYPE, SHOW_KIND), KQ_ShowoffData>.Add((vRow.a_eType, vRow.a_eKind), vRow);
}

namespace Orvane.Game;

/// <summary>A set of languages. They have the same order as the columns of the text files.</summary>
[Flags]
public enum KQ_LanguageType
{
    None = 0,
    Korean = 1,
    English = 2,
    German = 4,
    Spanish = 8,
    French = 16,
    Chinese = 32,
    Japanese = 64,
    All = int.MaxValue,
}

/// <summary>The languages that players of an edition of the game can select.</summary>
[ChartRow(KQ_ChartType.Language)]
public partial class KQ_LanguageData : KQ_ChartData
{
    private static readonly KQ_LanguageType[] m_vLANGs =
    [
        KQ_LanguageType.Korean,
        KQ_LanguageType.English,
        KQ_LanguageType.German,
        KQ_LanguageType.Spanish,
        KQ_LanguageType.French,
        KQ_LanguageType.Chinese,
        KQ_LanguageType.Japanese,
    ];

    [NoColumn]
    private KQ_LanguageType m_eLanguageType;

    public KQ_LanguageType a_eLanguageType => m_eLanguageType;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        foreach (var eLanguage in m_vLANGs)
        {
            if (KQ_JSONCtrl.GetBYTE(vData, "bt" + eLanguage, 0) != 0)
                m_eLanguageType |= eLanguage;
        }
    }

    /// <summary>Returns the names of the languages, as the text files call them.</summary>
    public List<string> GetLanguageList()
    {
        var vNames = new List<string>();
        foreach (var (i, strName) in Localization.Languages.Take(m_vLANGs.Length).Index())
        {
            if (m_eLanguageType.HasFlag(m_vLANGs[i]))
                vNames.Add(strName);
        }
        return vNames;
    }

    public int GetLanguageCount() => GetLanguageList().Count;
}

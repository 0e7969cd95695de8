namespace Orvane.Game;

/// <summary>One basic guild value; the id says which.</summary>
[ChartRow(KQ_ChartType.GuildBasic)]
public partial class KQ_GuildBasicData : KQ_ChartData
{
    [Column("iData")]
    public int a_iDATA { get; private set; }
}

/// <summary>A colour for the mark or the frame of a symbol.</summary>
[ChartRow(KQ_ChartType.GuildSymbolColor)]
public partial class KQ_GuildSymbolColorData : KQ_ChartData
{
    public Colour a_vColor { get; private set; } = Colour.Black;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        float Channel(string strColumn) => KQ_JSONCtrl.GetBYTE(vData, strColumn) / 255f;
        a_vColor = new Colour(Channel("btR"), Channel("btG"), Channel("btB"), Channel("btA"));
    }
}

/// <summary>A mark for a symbol.</summary>
[ChartRow(KQ_ChartType.GuildSymbolMark)]
public partial class KQ_GuildSymbolMarkData : KQ_ChartData
{
    [Column("strSpriteName")]
    public string a_strMarkSpriteName { get; private set; } = "";
}

/// <summary>A frame for a symbol.</summary>
[ChartRow(KQ_ChartType.GuildSymbolFrame)]
public partial class KQ_GuildSymbolFrameData : KQ_ChartData
{
    [Column("strSpriteName")]
    public string a_strFrameSpriteName { get; private set; } = "";
}

/// <summary>A least character level that a guild can ask for.</summary>
[ChartRow(KQ_ChartType.GuildRecruitLevel)]
public partial class KQ_GuildRecruitLevelData : KQ_ChartData
{
    public int a_iLevel { get; private set; }
}

/// <summary>The name of a way of joining.</summary>
[ChartRow(KQ_ChartType.GuildRecruitType)]
public partial class KQ_GuildRecruitTypeData : KQ_ChartData
{
    [Column("btType", DefaultValue = 0)]
    public KQ_GuildRecruitType a_eRecruitType { get; private set; } = KQ_GuildRecruitType.count;

    [Column("strNameKEY")]
    public string a_strTypeNameKEY { get; private set; } = "";
}

/// <summary>The honour that the grade with this id takes.</summary>
[ChartRow(KQ_ChartType.GuildGrade)]
public partial class KQ_GuildGradeData : KQ_ChartData
{
    public int a_iHonor { get; private set; }
}

/// <summary>The name and the rights of a position in the guild.</summary>
[ChartRow(KQ_ChartType.GuildPosition)]
public partial class KQ_GuildPositionData : KQ_ChartData
{
    private static readonly string[] m_strRights =
    [
        "btCanAcceptOrRefuse",
        "btCanPositionChange",
        "btCanMemberBan",
        "btCanGuildSetting",
    ];

    /// <summary>To answer requests, to change positions, to expel and to change the settings.</summary>
    public KQ_AuthorityType[] a_eAuthority { get; private set; } = new KQ_AuthorityType[m_strRights.Length];

    [Column("btPositionCode")]
    public KQ_GuildMemberPositionType a_ePosition { get; private set; }

    [Column("strGuildMemberPositionKEY")]
    public string a_strPositionNameKey { get; private set; } = "";

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_eAuthority = Array.ConvertAll(m_strRights, strColumn =>
            (KQ_AuthorityType)KQ_JSONCtrl.GetBYTE(vData, strColumn)
        );
    }
}

/// <summary>The guild experience that the method with this id earns.</summary>
[ChartRow(KQ_ChartType.GuildExpMethod)]
public partial class KQ_GuildExpMethodData : KQ_ChartData
{
    public int a_iGuildExp { get; private set; }
}

/// <summary>The guild skill whose kind is this id.</summary>
[ChartRow(KQ_ChartType.GuildSkill)]
public partial class KQ_GuildSkillData : KQ_ChartData
{
    private string m_strNounKEY = "";

    public string a_strNoun => Localization.Get(m_strNounKEY);

    [Column(DefaultValue = 0)]
    public KQ_GuildSkillType a_eSkillType { get; private set; } = KQ_GuildSkillType.Count;
    public float a_fPerLevel { get; private set; }

    [Column("iNeedPoint")]
    public int a_iNeedSkillPoint { get; private set; }

    [Column("iMaxLevel")]
    public int a_iMaxlevel { get; private set; }
}

/// <summary>A step of a guild tier and the honour it takes.</summary>
[ChartRow(KQ_ChartType.GuildTier)]
public partial class KQ_GuildTierData : KQ_ChartData
{
    [Column("strTierKey")]
    public string a_strTierKEY { get; private set; } = "";
    public int a_iLevel { get; private set; }

    [Column("iNeedHonor")]
    public int a_iHonor { get; private set; }
}

/// <summary>The reinforcement bonus of the ranks up to a limit.</summary>
[ChartRow(KQ_ChartType.GuildBonusReinforce)]
public partial class KQ_GuildBonusReinforceData : KQ_ChartData
{
    public int a_iLimitLine { get; private set; }
    public float a_fBonusValue { get; private set; }
}

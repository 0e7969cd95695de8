namespace Orvane.Game;

/// <summary>
/// One basic guild value, such as a price or limit. The row's ID is a <see cref="KQ_GuildBasicType"/>.
/// </summary>
[ChartRow(KQ_ChartType.GuildBasic)]
public partial class KQ_GuildBasicData : KQ_ChartData
{
    [Column("iData")]
    public int a_iDATA { get; private set; }
}

/// <summary>A colour that can be chosen for the mark or the frame of a guild symbol.</summary>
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

/// <summary>A mark that can be chosen for the middle of a guild symbol.</summary>
[ChartRow(KQ_ChartType.GuildSymbolMark)]
public partial class KQ_GuildSymbolMarkData : KQ_ChartData
{
    [Column("strSpriteName")]
    public string a_strMarkSpriteName { get; private set; } = "";
}

/// <summary>A frame that can be chosen for the border of a guild symbol.</summary>
[ChartRow(KQ_ChartType.GuildSymbolFrame)]
public partial class KQ_GuildSymbolFrameData : KQ_ChartData
{
    [Column("strSpriteName")]
    public string a_strFrameSpriteName { get; private set; } = "";
}

/// <summary>A minimum hero level that a guild can require of new members.</summary>
[ChartRow(KQ_ChartType.GuildRecruitLevel)]
public partial class KQ_GuildRecruitLevelData : KQ_ChartData
{
    public int a_iLevel { get; private set; }
}

/// <summary>The name of a <see cref="KQ_GuildRecruitType"/>, which says how players join a guild.</summary>
[ChartRow(KQ_ChartType.GuildRecruitType)]
public partial class KQ_GuildRecruitTypeData : KQ_ChartData
{
    [Column("btType", DefaultValue = 0)]
    public KQ_GuildRecruitType a_eRecruitType { get; private set; } = KQ_GuildRecruitType.count;

    [Column("strNameKEY")]
    public string a_strTypeNameKEY { get; private set; } = "";
}

/// <summary>The honour that a guild needs for a grade. The row's ID is the grade.</summary>
[ChartRow(KQ_ChartType.GuildGrade)]
public partial class KQ_GuildGradeData : KQ_ChartData
{
    public int a_iHonor { get; private set; }
}

/// <summary>Name and rights of a position in the guild.</summary>
[ChartRow(KQ_ChartType.GuildPosition)]
public partial class KQ_GuildPositionData : KQ_ChartData
{
    /// <summary>Columns of the rights, in the order of <see cref="KQ_GuildAuthorityType"/>.</summary>
    private static readonly string[] RightColumns =
    [
        "btCanAcceptOrRefuse",
        "btCanPositionChange",
        "btCanMemberBan",
        "btCanGuildSetting",
    ];

    /// <summary>Rights of the position. The index is a <see cref="KQ_GuildAuthorityType"/>.</summary>
    public KQ_AuthorityType[] a_eAuthority { get; private set; } = new KQ_AuthorityType[RightColumns.Length];

    [Column("btPositionCode")]
    public KQ_GuildMemberPositionType a_ePosition { get; private set; }

    [Column("strGuildMemberPositionKEY")]
    public string a_strPositionNameKey { get; private set; } = "";

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_eAuthority = Array.ConvertAll(RightColumns, strColumn =>
            (KQ_AuthorityType)KQ_JSONCtrl.GetBYTE(vData, strColumn)
        );
    }
}

/// <summary>The guild experience that an activity earns. The row's ID is a <see cref="KQ_GuildMethodType"/>.</summary>
[ChartRow(KQ_ChartType.GuildExpMethod)]
public partial class KQ_GuildExpMethodData : KQ_ChartData
{
    public int a_iGuildExp { get; private set; }
}

/// <summary>Rules of a guild skill. The row's ID is a <see cref="KQ_GuildSkillKind"/>.</summary>
[ChartRow(KQ_ChartType.GuildSkill)]
public partial class KQ_GuildSkillData : KQ_ChartData
{
    private string m_strNounKEY = "";

    /// <summary>Name of the skill in the player's language.</summary>
    public string a_strNoun => Localization.Get(m_strNounKEY);

    [Column(DefaultValue = 0)]
    public KQ_GuildSkillType a_eSkillType { get; private set; } = KQ_GuildSkillType.Count;

    /// <summary>Bonus of each level, in percent.</summary>
    public float a_fPerLevel { get; private set; }

    [Column("iNeedPoint")]
    public int a_iNeedSkillPoint { get; private set; }

    [Column("iMaxLevel")]
    public int a_iMaxlevel { get; private set; }
}

/// <summary>A tier that members reach with the honour that they have earned for the guild.</summary>
[ChartRow(KQ_ChartType.GuildTier)]
public partial class KQ_GuildTierData : KQ_ChartData
{
    [Column("strTierKey")]
    public string a_strTierKEY { get; private set; } = "";
    public int a_iLevel { get; private set; }

    [Column("iNeedHonor")]
    public int a_iHonor { get; private set; }
}

/// <summary>Extra item experience for the best members of a guild, by their rank of last week.</summary>
[ChartRow(KQ_ChartType.GuildBonusReinforce)]
public partial class KQ_GuildBonusReinforceData : KQ_ChartData
{
    /// <summary>Lowest rank that still gets this bonus.</summary>
    public int a_iLimitLine { get; private set; }
    public float a_fBonusValue { get; private set; }
}

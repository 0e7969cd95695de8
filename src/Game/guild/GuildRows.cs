namespace Orvane.Game;

/// <summary>One basic guild value; the id says which.</summary>
[ChartRow(KQ_ChartType.GuildBasic)]
public class KQ_GuildBasicData : KQ_ChartData
{
    public int a_iDATA { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_iDATA = KQ_JSONCtrl.GetINT(vData, "iData");
    }
}

/// <summary>A colour for the mark or the frame of a symbol.</summary>
[ChartRow(KQ_ChartType.GuildSymbolColor)]
public class KQ_GuildSymbolColorData : KQ_ChartData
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
public class KQ_GuildSymbolMarkData : KQ_ChartData
{
    public string a_strMarkSpriteName { get; private set; } = "";

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_strMarkSpriteName = KQ_JSONCtrl.Get(vData, "strSpriteName", "");
    }
}

/// <summary>A frame for a symbol.</summary>
[ChartRow(KQ_ChartType.GuildSymbolFrame)]
public class KQ_GuildSymbolFrameData : KQ_ChartData
{
    public string a_strFrameSpriteName { get; private set; } = "";

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_strFrameSpriteName = KQ_JSONCtrl.Get(vData, "strSpriteName", "");
    }
}

/// <summary>A least character level that a guild can ask for.</summary>
[ChartRow(KQ_ChartType.GuildRecruitLevel)]
public class KQ_GuildRecruitLevelData : KQ_ChartData
{
    public int a_iLevel { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_iLevel = KQ_JSONCtrl.GetINT(vData, "iLevel");
    }
}

/// <summary>The name of a way of joining.</summary>
[ChartRow(KQ_ChartType.GuildRecruitType)]
public class KQ_GuildRecruitTypeData : KQ_ChartData
{
    public KQ_GuildRecruitType a_eRecruitType { get; private set; } = KQ_GuildRecruitType.count;
    public string a_strTypeNameKEY { get; private set; } = "";

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_eRecruitType = (KQ_GuildRecruitType)KQ_JSONCtrl.GetBYTE(vData, "btType");
        a_strTypeNameKEY = KQ_JSONCtrl.Get(vData, "strNameKEY", "");
    }
}

/// <summary>The honour that the grade with this id takes.</summary>
[ChartRow(KQ_ChartType.GuildGrade)]
public class KQ_GuildGradeData : KQ_ChartData
{
    public int a_iHonor { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_iHonor = KQ_JSONCtrl.GetINT(vData, "iHonor");
    }
}

/// <summary>The name and the rights of a position in the guild.</summary>
[ChartRow(KQ_ChartType.GuildPosition)]
public class KQ_GuildPositionData : KQ_ChartData
{
    private static readonly string[] m_strRights = ["btCanAcceptOrRefuse", "btCanPositionChange", "btCanMemberBan", "btCanGuildSetting"];

    /// <summary>To answer requests, to change positions, to expel and to change the settings.</summary>
    public KQ_AuthorityType[] a_eAuthority { get; private set; } = new KQ_AuthorityType[m_strRights.Length];

    public KQ_GuildMemberPositionType a_ePosition { get; private set; }
    public string a_strPositionNameKey { get; private set; } = "";

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_ePosition = (KQ_GuildMemberPositionType)KQ_JSONCtrl.GetBYTE(vData, "btPositionCode");
        a_strPositionNameKey = KQ_JSONCtrl.Get(vData, "strGuildMemberPositionKEY", "");
        a_eAuthority = Array.ConvertAll(m_strRights, strColumn => (KQ_AuthorityType)KQ_JSONCtrl.GetBYTE(vData, strColumn));
    }
}

/// <summary>The guild experience that the method with this id earns.</summary>
[ChartRow(KQ_ChartType.GuildExpMethod)]
public class KQ_GuildExpMethodData : KQ_ChartData
{
    public int a_iGuildExp { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_iGuildExp = KQ_JSONCtrl.GetINT(vData, "iGuildExp");
    }
}

/// <summary>The guild skill whose kind is this id.</summary>
[ChartRow(KQ_ChartType.GuildSkill)]
public class KQ_GuildSkillData : KQ_ChartData
{
    private string m_strNounKEY = "";

    public string a_strNoun => Localization.Get(m_strNounKEY);

    public KQ_GuildSkillType a_eSkillType { get; private set; } = KQ_GuildSkillType.Count;
    public float a_fPerLevel { get; private set; }
    public int a_iNeedSkillPoint { get; private set; }
    public int a_iMaxlevel { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_eSkillType = (KQ_GuildSkillType)KQ_JSONCtrl.GetBYTE(vData, "btSkillType");
        a_fPerLevel = KQ_JSONCtrl.GetFLOAT(vData, "fPerLevel");
        a_iNeedSkillPoint = KQ_JSONCtrl.GetINT(vData, "iNeedPoint");
        a_iMaxlevel = KQ_JSONCtrl.GetINT(vData, "iMaxLevel");
        m_strNounKEY = KQ_JSONCtrl.Get(vData, "strNounKEY", "");
    }
}

/// <summary>A step of a guild tier and the honour it takes.</summary>
[ChartRow(KQ_ChartType.GuildTier)]
public class KQ_GuildTierData : KQ_ChartData
{
    public string a_strTierKEY { get; private set; } = "";
    public int a_iLevel { get; private set; }
    public int a_iHonor { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_strTierKEY = KQ_JSONCtrl.Get(vData, "strTierKey", "");
        a_iLevel = KQ_JSONCtrl.GetINT(vData, "iLevel");
        a_iHonor = KQ_JSONCtrl.GetINT(vData, "iNeedHonor");
    }
}

/// <summary>The reinforcement bonus of the ranks up to a limit.</summary>
[ChartRow(KQ_ChartType.GuildBonusReinforce)]
public class KQ_GuildBonusReinforceData : KQ_ChartData
{
    public int a_iLimitLine { get; private set; }
    public float a_fBonusValue { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_iLimitLine = KQ_JSONCtrl.GetINT(vData, "iLimitLine");
        a_fBonusValue = KQ_JSONCtrl.GetFLOAT(vData, "fBonusValue");
    }
}

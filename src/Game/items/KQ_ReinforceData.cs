namespace Orvane.Game;

/// <summary>A reinforcement step (+1, +2 and so on): what it costs, and what it adds to the item.</summary>
[ChartRow(KQ_ChartType.Reinforce)]
[EnumColumn("btMinGrade", typeof(KQ_ItemGradeType))]
public partial class KQ_ReinforceData : KQ_ChartData
{
    /// <summary>All steps, in the order of the table. The first one is +1.</summary>
    public static List<KQ_ReinforceData> a_vDATA => ItemIndexes.Current.ReinforceSteps;

    public int m_iGoldCost;

    /// <summary>Number of Premium Reinforcement Tickets that a premium attempt costs.</summary>
    public byte m_btTicket_P;

    /// <summary>Number of Greater Reinforcement Tickets that a normal attempt costs.</summary>
    public byte m_btTicket_B;

    /// <summary>Number of Reinforcement Tickets that a normal attempt costs.</summary>
    public byte m_btTicket_C;

    /// <summary>Chance of success of a normal attempt, in percent.</summary>
    public byte m_btRate;

    /// <summary>The lowest grade that an item needs. Each transcendence counts like a grade.</summary>
    public byte m_btMinGrade;

    [Column("strErrorMsg")]
    public string m_strErrorMSG = "";

    /// <summary>1 if the step can be reached only with Premium Reinforcement Tickets.</summary>
    public byte m_btPremium;

    /// <summary>Core level that the step adds to the item. It includes what the lower steps add.</summary>
    public byte m_btLevelInc;

    [Column("strReinforceFormat1")]
    public string m_strReinforceFormatKey1 = "";

    [Column("strReinforceFormat2")]
    public string m_strReinforceFormatKey2 = "";
    public byte m_btColorIndex;

    public int a_iGoldCost => m_iGoldCost;
    public byte a_btTicket_P => m_btTicket_P;
    public byte a_btTicket_B => m_btTicket_B;
    public byte a_btTicket_C => m_btTicket_C;
    public byte a_btRate => m_btRate;
    public byte a_btMinGrade => m_btMinGrade;
    public string a_strErrorMSG => m_strErrorMSG;
    public byte a_btPremium => m_btPremium;
    public byte a_btLevelInc => m_btLevelInc;
    public string a_strReinforceFormatKey1 => m_strReinforceFormatKey1;
    public string a_strReinforceFormatKey2 => m_strReinforceFormatKey2;
    public byte a_btColorIndex => m_btColorIndex;

    /// <summary>Returns the row of a step, or null if there is no such step. Step 1 is the first row.</summary>
    public static KQ_ReinforceData? GetData(int iStep) =>
        iStep > 0 && iStep <= a_vDATA.Count ? a_vDATA[iStep - 1] : null;
}

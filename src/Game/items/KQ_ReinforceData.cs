namespace Orvane.Game;

/// <summary>What reaching one reinforcement step costs and adds.</summary>
[ChartRow(KQ_ChartType.Reinforce)]
public partial class KQ_ReinforceData : KQ_ChartData
{
    /// <summary>Every step in table order.</summary>
    public static List<KQ_ReinforceData> a_vDATA => ItemIndexes.Current.ReinforceSteps;

    public int m_iGoldCost;
    public byte m_btTicket_P;
    public byte m_btTicket_B;
    public byte m_btTicket_C;
    public byte m_btRate;
    public byte m_btMinGrade;

    [Column("strErrorMsg")]
    public string m_strErrorMSG = "";
    public byte m_btPremium;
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

    /// <summary>Steps count rows from 1, whatever their ids.</summary>
    public static KQ_ReinforceData? GetData(int iStep) =>
        iStep > 0 && iStep <= a_vDATA.Count ? a_vDATA[iStep - 1] : null;
}

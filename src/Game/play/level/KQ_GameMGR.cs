namespace Orvane.Game;

/// <summary>The manager of the tables that come with the level being played.</summary>
public partial class KQ_GameMGR : KQ_ChartMGR
{
    public static KQ_GameMGR a_inst => KQ_SingletonOBJ<KQ_GameMGR>.a_inst;

    /// <summary>The stage screen. No action of the level script runs before it has entered itself here.</summary>
    [NotContent]
    public KQ_PlayUI? a_vHostUI { get; set; }

    protected override bool InitChartRange()
    {
        (m_eMIN, m_eMAX) = (KQ_ChartType.LocalStart, KQ_ChartType.LocalEnd);
        return true;
    }
}

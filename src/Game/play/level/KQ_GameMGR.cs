namespace Orvane.Game;

/// <summary>The manager of the tables that come with the level being played.</summary>
public partial class KQ_GameMGR : KQ_ChartMGR
{
    public static KQ_GameMGR a_inst => KQ_SingletonOBJ<KQ_GameMGR>.a_inst;

    /// <summary>The stage screen. No action of the level script runs before it has entered itself here.</summary>
    [NotContent]
    public KQ_PlayUI? a_vHostUI { get; set; }

    /// <summary>The triggers that listen to the level as a whole, by kind.</summary>
    public KQ_TriggerData[]?[]? a_vTriggers { get; private set; }

    public void DoTRIGGER(KQ_TriggerType eType, KQ_OBJBase? vHost) =>
        DoTRIGGER((int)eType < a_vTriggers?.Length ? a_vTriggers[(int)eType] : null, vHost, 0);

    public void DoTRIGGER(KQ_TriggerData[]? vTriggers, KQ_OBJBase? vHost, int iTrap)
    {
        foreach (var vTrigger in vTriggers ?? [])
            DoTRIGGER(vTrigger, vHost, iTrap);
    }

    /// <summary>A local trigger counts on its host, any other once for the whole level.</summary>
    public void DoTRIGGER(KQ_TriggerData? vTrigger, KQ_OBJBase? vHost, int iTrap)
    {
        if (vTrigger == null || a_vHostUI.OrNull() is not { } vStage)
            return;

        vHost = vHost.OrNull() ?? vStage;
        (vTrigger.a_bIsLocalTrigger ? vHost : vStage).OnTRIGGER(vTrigger, vHost, iTrap);
    }

    protected override bool InitChartRange()
    {
        (m_eMIN, m_eMAX) = (KQ_ChartType.LocalStart, KQ_ChartType.LocalEnd);
        return true;
    }
}

namespace Orvane.Game;

/// <summary>Holds the tables of the current level, and passes its triggers on to the stage.</summary>
public partial class KQ_GameMGR : KQ_ChartMGR
{
    public static KQ_GameMGR a_inst => KQ_SingletonOBJ<KQ_GameMGR>.a_inst;

    /// <summary>Screen of the stage. Before it is set, no trigger of the level script can fire.</summary>
    [NotContent]
    public KQ_PlayUI? a_vHostUI { get; set; }

    /// <summary>
    /// Triggers that react to the whole level, not to one unit or action. The index is a <see cref="KQ_TriggerType"/>.
    /// </summary>
    public KQ_TriggerData[]?[]? a_vTriggers { get; private set; }

    /// <summary>Fires all triggers of a type that react to the whole level.</summary>
    public void DoTRIGGER(KQ_TriggerType eType, KQ_OBJBase? vHost) =>
        DoTRIGGER((int)eType < a_vTriggers?.Length ? a_vTriggers[(int)eType] : null, vHost, iTrap: 0);

    /// <summary>Fires several triggers.</summary>
    public void DoTRIGGER(KQ_TriggerData[]? vTriggers, KQ_OBJBase? vHost, int iTrap)
    {
        foreach (var vTrigger in vTriggers ?? [])
            DoTRIGGER(vTrigger, vHost, iTrap);
    }

    /// <summary>
    /// Fires a trigger. Local triggers count on the object that has caused them, all others count once for the whole
    /// level.
    /// </summary>
    /// <param name="vHost">Object that has caused the trigger, or null for the stage itself.</param>
    /// <param name="iTrap">Id of the action or spawn group that has caused the trigger, or 0.</param>
    public void DoTRIGGER(KQ_TriggerData? vTrigger, KQ_OBJBase? vHost, int iTrap)
    {
        if (vTrigger == null || a_vHostUI.OrNull() is not { } vStage)
            return;

        vHost = vHost.OrNull() ?? vStage;
        var vCounter = vTrigger.a_bIsLocalTrigger ? vHost : vStage;
        vCounter.OnTRIGGER(vTrigger, vHost, iTrap);
    }

    protected override bool InitChartRange()
    {
        m_eMIN = KQ_ChartType.LocalStart;
        m_eMAX = KQ_ChartType.LocalEnd;
        return true;
    }
}

namespace Orvane.Game;

/// <summary>The crystal that a plunder is fought over. It stands in everybody's way, and never turns.</summary>
public sealed class GuildCore : KQ_MonsterCtrl
{
    /// <summary>The splinters of a hit.</summary>
    public SceneObject? m_vStruckFX;

    public void Splinter() => InvokeFX(m_vStruckFX);

    public override KQ_SpawnType GetSpawnType() => KQ_SpawnType.Fixed;
}

namespace Orvane.Game;

/// <summary>
/// The core of a side in the plunder: a crystal that attackers destroy. It blocks the way and never turns.
/// </summary>
public sealed class GuildCore : KQ_MonsterCtrl
{
    /// <summary>Effect of a hit.</summary>
    public SceneObject? m_vStruckFX;

    /// <summary>Lets splinters fly off after a hit.</summary>
    public void Splinter() => InvokeFX(m_vStruckFX);

    public override KQ_SpawnType GetSpawnType() => KQ_SpawnType.Fixed;
}

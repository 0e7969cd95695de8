namespace Orvane.Game;

/// <summary>A monster. It goes for targets behind walls too, and always at its walking pace.</summary>
public class KQ_MonsterCtrl : KQ_MoveableUnit
{
    public override bool CanDash(Vector3 vPOS) => true;

    public override void Dash() => SetMoveState(Walking);
}

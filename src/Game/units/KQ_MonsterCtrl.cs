namespace Orvane.Game;

/// <summary>Unit of a monster. Unlike heroes, monsters also attack targets behind walls, and never run.</summary>
public class KQ_MonsterCtrl : KQ_MoveableUnit
{
    public override bool CanDash(Vector3 vPOS) => true;

    public override void Dash() => SetMoveState(Walking);
}

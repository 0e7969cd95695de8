namespace Orvane.Game.Tests;

/// <summary>Counts the attacks that reach a unit, whether they do damage or miss.</summary>
public sealed class AttackCounter
{
    public AttackCounter(KQ_UnitBase target)
    {
        var body = target.Owner.FindChild("hull")!.Get<KQ_ColliderCtrl>()!;
        body.m_vHitDelegates = [.. body.m_vHitDelegates!, new Callback(this, nameof(Add))];
        body.m_vMissDelegates = [new Callback(this, nameof(Add))];
    }

    public int Count { get; private set; }

    private void Add() => Count++;
}

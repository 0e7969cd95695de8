namespace Orvane.Service;

/// <summary>Costumes. No call hands one out yet, so no account owns any.</summary>
internal static class CostumeCalls
{
    [Answers(KQ_API.kq_load_costume)]
    public static Reply Load(WebCall call)
    {
        Account.Of(call);
        return Reply.Bare().Table();
    }
}

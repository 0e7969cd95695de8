using System.Globalization;
using Orvane.Peer;
using Orvane.Service;

// This is the second process in tests that need one. It reads one command per line and answers each with one line.
var culture = (CultureInfo)CultureInfo.InvariantCulture.Clone();
(culture.NumberFormat.NumberDecimalSeparator, culture.NumberFormat.NumberGroupSeparator) = (",", ".");
culture.DateTimeFormat.ShortDatePattern = "dd.MM.yyyy";
CultureInfo.CurrentCulture = CultureInfo.DefaultThreadCurrentCulture = culture;

BarePlayer? player = null;
BareSession? room = null;
while (Console.ReadLine() is { } order)
{
    Console.WriteLine(
        order.Split('|') switch
        {
            ["join", var data, var content, var name] => await Join(data, content, name),
            ["enter"] => Enter(),
            ["say", var text] => Done(() => room!.Broadcast(new CC_CHAT { m_strMSG = text })),
            ["hear"] => room!.NextBroadcast<CC_CHAT>() is var chat ? $"{chat.m_strNAME}: {chat.m_strMSG}" : "",
            ["act", var id] => Done(() => room!.Act(KQ_NetOBJType.Trigger, long.Parse(id), new CC_TRIGGER())),
            ["see"] => $"{room!.NextActions().Single().Id}",
            ["await close"] => Done(room!.AwaitClose),
            ["double", var file] => Done(() => Double(file)),
            ["open", var file] => Open(file),
            _ => throw new ArgumentException($"Unknown order: {order}"),
        }
    );
}

async Task<string> Join(string data, string content, string name)
{
    // The lease is never released, because it must end with the process.
    var lease = await ServiceLease.Join(data, content);
    player = new BarePlayer(lease.Address, name).LogIn();
    return lease.Address;
}

// Joins the game room. Connecting fails while the service restarts, so this tries again.
string Enter()
{
    for (int attempt = 0; ; attempt++, Thread.Sleep(100))
    {
        try
        {
            room = player!.Enter();
            return $"{room.Login.nResult}";
        }
        catch (InvalidOperationException) when (attempt < 600) { }
    }
}

static void Double(string file)
{
    var document = KQ_JSONCtrl.LoadFromFile(file);
    KQ_JSONCtrl.Set(document, "rate", KQ_JSONCtrl.GetFLOAT(document, "rate") * 2);
    KQ_JSONCtrl.Set(document, "day", KQ_JSONCtrl.GetDateTime(document, "day").AddDays(1));
    KQ_JSONCtrl.SaveToFile(file, document);
}

static string Open(string file)
{
    var (before, watch) = (Environment.CpuUsage.TotalTime, System.Diagnostics.Stopwatch.StartNew());
    KQ_JSONCtrl.LoadFromFile(file);
    return $"{watch.ElapsedMilliseconds, 9} ms, processor "
        + $"{(Environment.CpuUsage.TotalTime - before).TotalMilliseconds:F0} ms";
}

static string Done(Action action)
{
    action();
    return "done";
}

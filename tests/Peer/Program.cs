using System.Diagnostics;
using System.Globalization;
using Orvane.Peer;
using Orvane.Service;

// This is the second process in tests that need one. It reads one command per line and answers each with one line. Its
// locale has a decimal comma, so that tests notice if a file or message depends on the locale.
var culture = (CultureInfo)CultureInfo.InvariantCulture.Clone();
culture.NumberFormat.NumberDecimalSeparator = ",";
culture.NumberFormat.NumberGroupSeparator = ".";
culture.DateTimeFormat.ShortDatePattern = "dd.MM.yyyy";
CultureInfo.CurrentCulture = culture;
CultureInfo.DefaultThreadCurrentCulture = culture;

BarePlayer? player = null;
BareSession? room = null;
while (Console.ReadLine() is { } command)
    Console.WriteLine(await Run(command));

// Runs a command and returns the answer. Values follow the name of the command, separated by "|".
async Task<string> Run(string command)
{
    switch (command.Split('|'))
    {
        case ["join", var dataFolder, var contentFolder, var name]:
            return await JoinService(dataFolder, contentFolder, name);
        case ["enter"]:
            return EnterRoom();
        case ["say", var text]:
            room!.Broadcast(new CC_CHAT { m_strMSG = text });
            return "done";
        case ["hear"]:
            var chat = room!.ReceiveBroadcast<CC_CHAT>();
            return $"{chat.m_strNAME}: {chat.m_strMSG}";
        case ["act", var id]:
            room!.ReportObjectState(KQ_NetOBJType.Trigger, long.Parse(id), new CC_TRIGGER());
            return "done";
        case ["see"]:
            return $"{room!.ReceiveObjectStates().Single().Id}";
        case ["await close"]:
            room!.WaitUntilClosed();
            return "done";
        case ["double", var file]:
            DoubleRate(file);
            return "done";
        case ["open", var file]:
            return MeasureOpening(file);
        default:
            throw new ArgumentException($"Unknown command: {command}");
    }
}

// Joins the service, or starts it if it does not run yet. Returns its address.
async Task<string> JoinService(string dataFolder, string contentFolder, string name)
{
    // The lease is never released, because it must end with the process.
    var lease = await ServiceLease.Join(dataFolder, contentFolder);
    player = new BarePlayer(lease.Address, name).LogIn();
    return lease.Address;
}

// Enters the game room. That fails while the service restarts, so this tries again for a minute.
string EnterRoom()
{
    const int MaxAttempts = 600;
    for (int attempt = 1; ; attempt++)
    {
        try
        {
            room = player!.EnterRoom();
            return $"{room.LoginReply.nResult}";
        }
        catch (InvalidOperationException) when (attempt < MaxAttempts)
        {
            Thread.Sleep(100);
        }
    }
}

// Doubles the number "rate" in a data file, and adds a day to the date "day".
static void DoubleRate(string file)
{
    var document = KQ_JSONCtrl.LoadFromFile(file);
    KQ_JSONCtrl.Set(document, "rate", KQ_JSONCtrl.GetFLOAT(document, "rate") * 2);
    KQ_JSONCtrl.Set(document, "day", KQ_JSONCtrl.GetDateTime(document, "day").AddDays(1));
    KQ_JSONCtrl.SaveToFile(file, document);
}

// Returns how long it takes to open a data file.
static string MeasureOpening(string file)
{
    var processorTimeBefore = Environment.CpuUsage.TotalTime;
    var watch = Stopwatch.StartNew();
    KQ_JSONCtrl.LoadFromFile(file);
    var processorTime = Environment.CpuUsage.TotalTime - processorTimeBefore;
    return $"{watch.ElapsedMilliseconds, 9} ms, processor {processorTime.TotalMilliseconds:F0} ms";
}

/*
 * Turns the arguments into one way of running the program and returns its exit code. Arguments for
 * the service process bypass the options. Otherwise the first case that applies ends the run:
 * usage, a service command, a missing window system, figures, then the gallery or the game.
 */
using System.Runtime;
using Orvane.App;
using Orvane.Desktop;
using Orvane.Service;

const int failed = 1;
const int wrongOptions = 2;

if (args is [ServiceProcess.Option, .. var serviceArguments])
    return ServiceProcess.Main(serviceArguments);

// Lets the garbage collector work beside the game instead of stopping a frame.
GCSettings.LatencyMode = GCLatencyMode.SustainedLowLatency;

try
{
    var options = Options.Read(args);
    if (options == null)
    {
        Console.WriteLine(Options.Usage);
        return 0;
    }

    if (options.ServiceCommand != null)
    {
        Console.WriteLine(ServiceCommands.Send(options.ServiceFolder, options.ServiceCommand));
        return 0;
    }

    // Usage and service commands are handled above this check, so they also work where no window
    // can be opened.
    if (WindowSystem.UnavailableReason != null)
    {
        WindowSystem.Explain(WindowSystem.UnavailableReason);
        return WindowSystem.Unavailable;
    }

    if (options.Figures != null)
        return FigureGallery.Draw(options, options.Figures);

    return options.Gallery == null ? GameRun.Play(options) : Gallery.Draw(options, options.Gallery);
}
catch (FormatException failure)
{
    Console.Error.WriteLine($"{failure.Message}\n\n{Options.Usage}");
    return wrongOptions;
}
catch (Exception failure)
    when (failure is IOException or UnauthorizedAccessException or InvalidDataException or NotSupportedException)
{
    Console.Error.WriteLine($"Orvane can't go on: {failure.Message}");
    return failed;
}

using Microsoft.Extensions.Logging;
using Microsoft.Extensions.Logging.Abstractions;
using HttpLevel = Microsoft.Extensions.Logging.LogLevel;

namespace Orvane.Service;

/// <summary>
/// Of all that the HTTP server has to say, passes on the requests that it turns away itself, as too long ones.
/// </summary>
internal sealed class BadRequestLog(LocalService service) : ILoggerFactory, ILogger
{
    public ILogger CreateLogger(string categoryName) =>
        categoryName.EndsWith(".BadRequests", StringComparison.Ordinal) ? this : NullLogger.Instance;

    public bool IsEnabled(HttpLevel logLevel) => true;

    public void Log<TState>(
        HttpLevel logLevel,
        EventId eventId,
        TState state,
        Exception? exception,
        Func<TState, Exception?, string> formatter
    )
    {
        // The server's own sentence may quote the request, and with it a token.
        if (exception is Microsoft.AspNetCore.Http.BadHttpRequestException bad)
            service.Post(() => Engine.Log.Warning($"A request is turned away with the status {bad.StatusCode}."));
    }

    public IDisposable? BeginScope<TState>(TState state)
        where TState : notnull => null;

    public void AddProvider(ILoggerProvider provider) { }

    public void Dispose() { }
}
